import type { Plugin, Rollup } from 'vite'

/** Without it a release would start, and find nobody to talk to. */
export const needsBackend = (): Plugin => ({
  name: 'needs-backend',
  apply: (_, { command, mode }) => command === 'build' && mode === 'production',
  configResolved({ env }) {
    if (!env.VITE_BACKEND_URL) throw new Error('Name the backend: VITE_BACKEND_URL=https://… (or "/" when it serves the app too)')
  },
})

interface ModuleGraph {
  getModuleInfo(id: string): { importedIds?: readonly string[] } | null
}

/** What many pages share is one file as far as these need it too, and a second one beyond that. */
export function sharedFiles(...firstFiles: string[]) {
  const needed = new Set<string>()
  const follow = (id: string, graph: ModuleGraph) => {
    if (needed.has(id)) return
    needed.add(id)
    for (const next of graph.getModuleInfo(id)?.importedIds ?? []) follow(next, graph)
  }
  return (id: string, graph: ModuleGraph) => {
    if (!needed.size) for (const file of firstFiles) follow(file, graph)
    return needed.has(id) ? 'common' : 'pages'
  }
}

/** Pages that everybody needs at once are fetched together with the app, and not one after the other. */
export const preloadPages = (...pages: string[]): Plugin => ({
  name: 'preload-pages',
  apply: 'build',
  transformIndexHtml: {
    order: 'post',
    handler(html, { bundle = {} }) {
      const files = new Set<string>()
      const collect = (file: string) => {
        const chunk = bundle[file] as (Rollup.OutputChunk & { viteMetadata?: { importedCss: Set<string> } }) | undefined
        if (!chunk || files.has(file)) return
        files.add(file)
        for (const style of chunk.viteMetadata?.importedCss ?? []) files.add(style)
        for (const next of chunk.imports ?? []) collect(next)
      }
      for (const chunk of Object.values(bundle))
        if (chunk.type === 'chunk' && pages.some(page => chunk.facadeModuleId?.endsWith(page))) collect(chunk.fileName)

      return [...files]
        .filter(file => !html.includes(file))
        .map(file => ({
          tag: 'link',
          attrs: {
            rel: file.endsWith('.css') ? 'preload' : 'modulepreload',
            as: file.endsWith('.css') && 'style',
            crossorigin: true,
            href: `/${file}`,
          },
          injectTo: 'head' as const,
        }))
    },
  },
})
