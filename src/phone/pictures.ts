const kept = new Map<string, HTMLImageElement>()

/** Fetches pictures before the screen that shows them, so that it never stands there without. */
export function preloadPictures(...paths: string[]) {
  for (const path of paths) if (path && !kept.has(path)) kept.set(path, Object.assign(new Image(), { src: path }))
}
