const ADDRESS = /^(https?:|\/|data:|wxfile:|file:)/i
const RAW_IMAGE = /^[a-z\d+/=\r\n]{81,}$/i

/** An avatar as an address that an image can show; older records hold the bare image data. */
export function cleanImageSource(value: unknown, fallback: string): string {
  const text = typeof value === 'string' ? value.trim() : ''
  if (ADDRESS.test(text)) return text
  return RAW_IMAGE.test(text) ? `data:image/png;base64,${text.replace(/\s+/g, '')}` : fallback
}
