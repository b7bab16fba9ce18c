import { getRequestListener } from '@hono/node-server'
import { normalizePath, runnerImport, type Connect, type Plugin, type ViteDevServer } from 'vite'
import { WebSocketServer } from 'ws'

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

/** The chat's sockets; the server's own, for its updates, stay beside them. */
export function acceptChats({ httpServer }: Pick<ViteDevServer, 'httpServer'>, load: () => Promise<Backend>) {
  const sockets = new WebSocketServer({ noServer: true })
  httpServer?.on('upgrade', (request, socket, head) => {
    if (request.url?.split('?')[0] !== '/api/chat') return
    const accept = async () => {
      const { backend } = await load()
      const origin = `${'encrypted' in socket ? 'https' : 'http'}://${request.headers.host}`
      sockets.handleUpgrade(request, socket, head, peer => {
        const line = backend.connect(peer, origin)
        peer.on('message', text => line.receive(String(text)))
        peer.on('close', line.closed)
        peer.on('error', () => peer.close())
      })
    }
    accept().catch(() => socket.destroy())
  })
  return () => {
    for (const peer of sockets.clients) peer.close()
  }
}

/** Runs the backend inside the dev and preview servers, at the app's own address. */
export const localBackend = (): Plugin => ({
  name: 'local-backend',
  configureServer(server) {
    const load = () => server.ssrLoadModule('/backend/index.ts') as Promise<Backend>
    server.middlewares.use(middleware(load))
    const closeChats = acceptChats(server, load)
    // They still talk to the code before the change.
    server.watcher.on('change', file => normalizePath(file).includes('/backend/') && closeChats())
  },
  configurePreviewServer(server) {
    const loaded = runnerImport<Backend>('./backend/index.ts').then(({ module }) => module)
    server.middlewares.use(middleware(() => loaded))
    acceptChats(server, () => loaded)
  },
})
