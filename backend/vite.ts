import { getRequestListener } from '@hono/node-server'
import { runnerImport, type Connect, type Plugin } from 'vite'

type Backend = typeof import('./index')

const middleware =
  (load: () => Promise<Backend>): Connect.NextHandleFunction =>
  async (request, response, next) => {
    try {
      const { backend } = await load()
      if (!backend.answers(request.headers.host ?? '', request.url?.split('?')[0] ?? '/')) return next()
      await getRequestListener(backend.fetch)(request, response)
    } catch (slip) {
      // Shown in the browser, and gone with the next change of the backend's code.
      next(slip)
    }
  }

/** Runs the backend inside the dev and preview servers, at the app's own address. */
export const localBackend = (): Plugin => ({
  name: 'local-backend',
  configureServer(server) {
    server.middlewares.use(middleware(() => server.ssrLoadModule('/backend/index.ts') as Promise<Backend>))
  },
  configurePreviewServer(server) {
    const loaded = runnerImport<Backend>('./backend/index.ts').then(({ module }) => module)
    server.middlewares.use(middleware(() => loaded))
  },
})
