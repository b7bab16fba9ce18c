import DOMPurify from 'dompurify'

/** What a description may consist of: text in its forms and pictures. Links stay as their text. */
const ALLOWED = {
  ALLOWED_TAGS:
    'p br hr h1 h2 h3 h4 h5 h6 strong b em i u s small span div ul ol li table thead tbody tr th td blockquote figure figcaption img'.split(
      ' ',
    ),
  ALLOWED_ATTR: ['src', 'alt', 'colspan', 'rowspan'],
  ALLOW_DATA_ATTR: false,
  ALLOW_ARIA_ATTR: false,
}

/** The backend's HTML without anything that runs, loads or leads elsewhere; pictures come from the web only. */
export function safeHtml(html: string): string {
  const part = DOMPurify.sanitize(html, { ...ALLOWED, RETURN_DOM_FRAGMENT: true })
  if (!part) return ''
  for (const picture of part.querySelectorAll('img')) {
    if (!/^https?:\/\//i.test(picture.getAttribute('src') ?? '')) picture.remove()
  }
  const box = part.ownerDocument.createElement('div')
  box.append(part)
  return box.innerHTML
}
