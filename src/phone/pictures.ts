const kept: HTMLImageElement[] = []

/** Fetches pictures before the screen that shows them, so that it never stands there without. */
export function preloadPictures(...paths: string[]) {
  for (const path of paths) kept.push(Object.assign(new Image(), { src: path }))
}
