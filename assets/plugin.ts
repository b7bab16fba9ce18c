import { readFileSync } from 'node:fs'
import type { ServerResponse } from 'node:http'
import { join } from 'node:path'
import type { Connect, Plugin } from 'vite'
import { draw } from './draw.ts'
import { icons, pngs } from './icons.ts'

export interface StaticFile {
  type: string
  body: string | Buffer
}

const files = new Map<string, () => StaticFile>()
for (const [folder, entries] of Object.entries(icons)) {
  for (const [name, entry] of Object.entries(entries)) {
    files.set(`${folder}/${name}.svg`, () => ({ type: 'image/svg+xml', body: draw(entry) }))
  }
}
for (const [path, name] of Object.entries(pngs)) {
  files.set(path, () => ({ type: 'image/png', body: readFileSync(join(import.meta.dirname, 'png', `${name}.png`)) }))
}

/** The picture that the app names by this path ("/static/icons/heart.svg"). */
export const staticFile = (path: string): StaticFile | null => files.get(path)?.() ?? null

const pathOf = (request: Connect.IncomingMessage) => (request.originalUrl ?? '').replace(/\?.*/, '')

function refuse(response: ServerResponse) {
  response.statusCode = 404
  response.end()
}

/** Serves the pictures under "/static" while developing, and writes them there in a build. */
export function staticPictures(): Plugin {
  return {
    name: 'static-pictures',
    configureServer(server) {
      server.middlewares.use('/static', (request, response) => {
        const file = staticFile(pathOf(request))
        if (!file) return refuse(response)
        response.setHeader('Content-Type', file.type)
        response.end(file.body)
      })
    },
    // The build's own files are served here; only the fallback to the app's page has to be kept away.
    configurePreviewServer(server) {
      server.middlewares.use('/static', (request, response, next) => (files.has(pathOf(request)) ? next() : refuse(response)))
    },
    generateBundle() {
      for (const [path, read] of files) this.emitFile({ type: 'asset', fileName: path.slice(1), source: read().body })
    },
  }
}
