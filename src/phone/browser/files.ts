const files = new Map<string, Blob>()

/** Gives a picked or downloaded file a path that also serves as the address of a picture; its ending tells the type. */
export function keepFile(file: Blob): string {
  const [, ending] = /\/([a-z\d]+)/i.exec(file.type) ?? []
  const path = `${URL.createObjectURL(file)}#/file${ending ? `.${ending}` : ''}`
  files.set(path, file)
  return path
}

export function dropFile(path: string) {
  URL.revokeObjectURL(path.split('#')[0]!)
  files.delete(path)
}

export async function openFile(path: string): Promise<Blob> {
  return files.get(path) ?? (await fetch(path)).blob()
}
