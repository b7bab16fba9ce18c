import { createReadStream, existsSync } from 'node:fs'
import { createServer as createHttp, type RequestListener, type Server } from 'node:http'
import { createServer as createHttps } from 'node:https'
import type { AddressInfo } from 'node:net'
import { extname, join } from 'node:path'

import { getRequestListener } from '@hono/node-server'
import { Hono } from 'hono'
import { cors } from 'hono/cors'
import { generate } from 'selfsigned'
import { build, runnerImport } from 'vite'

import { acceptChats } from '../backend/vite'

const TYPES: Record<string, string> = {
  '.html': 'text/html',
  '.js': 'text/javascript',
  '.css': 'text/css',
  '.svg': 'image/svg+xml',
  '.png': 'image/png',
}

const listen = (server: Server) =>
  new Promise<string>(resolve => server.listen(0, () => resolve(`localhost:${(server.address() as AddressInfo).port}`)))

/** The policy that README.md recommends. */
const policy = (backend: string) =>
  [
    "default-src 'self'",
    `connect-src 'self' ${backend} ${backend.replace('https:', 'wss:')} https://www.pawlyra.example`,
    `img-src 'self' ${backend} data: blob:`,
    'frame-src https://www.pawlyra.example',
    "object-src 'none'",
    "frame-ancestors 'none'",
  ].join('; ')

const files =
  (folder: string, backend: string): RequestListener =>
  (request, response) => {
    const path = request.url === '/' ? '/index.html' : (request.url ?? '').replace(/\?.*/, '')
    const file = join(folder, path)
    if (path.includes('..') || !existsSync(file)) return void response.writeHead(404).end()
    response.writeHead(200, {
      'Content-Type': TYPES[extname(file)] ?? 'application/octet-stream',
      'Content-Security-Policy': policy(backend),
    })
    createReadStream(file).pipe(response)
  }

/** The backend on an origin of its own, which lets in just what the app is documented to send. */
async function serveBackend(): Promise<Server> {
  const { module } = await runnerImport<typeof import('../backend')>('./backend/index.ts')
  const service = new Hono().use(
    cors({
      origin: origin => origin,
      allowMethods: ['GET', 'POST', 'PUT', 'PATCH', 'DELETE'],
      allowHeaders: ['authorization', 'content-type', 'x-client-platform', 'x-client-surface', 'x-app-version'],
    }),
  )
  service.all('*', call => module.backend.fetch(call.req.raw))
  const { private: key, cert } = await generate([{ name: 'commonName', value: 'localhost' }], { keySize: 2048 })
  const httpServer = createHttps({ key, cert }, getRequestListener(service.fetch))
  acceptChats({ httpServer }, async () => module)
  return httpServer
}

/** A release as an operator would run it: plain files at one address, the backend over https at another. */
export async function runRelease(outDir: string) {
  const service = await serveBackend()
  const backend = `https://${await listen(service)}`
  process.env.VITE_BACKEND_URL = backend
  await build({ logLevel: 'warn', build: { outDir } })
  const site = createHttp(files(outDir, backend))
  const address = `http://${await listen(site)}/`
  return { address, close: () => [service, site].forEach(server => server.close()) }
}
