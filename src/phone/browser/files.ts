const files = new Map<string, Blob>()

/** Gives a picked or downloaded file a path that also serves as the address of a picture. */
export function keepFile(file: Blob): string {
  const path = URL.createObjectURL(file)
  files.set(path, file)
  return path
}

export async function openFile(path: string): Promise<Blob> {
  return files.get(path) ?? (await fetch(path)).blob()
}
