import { getRequestListener } from '@hono/node-server'
import { runnerImport, type Connect, type Plugin } from 'vite'

type Backend = typeof import('./index')

const middleware =
  (load: () => Promise<Backend>): Connect.NextHandleFunction =>
  (request, response, next) =>
    load().then(
      ({ backend }) =>
        backend.answers(request.headers.host ?? '', request.url?.split('?')[0] ?? '/')
          ? getRequestListener(backend.fetch)(request, response)
          : next(),
      // A slip in the backend's code is shown, and gone with the next change.
      next,
    )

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
