import { Hono } from 'hono'
import { html } from 'hono/html'

import { documents } from './documents'

/** The service's own web site, which the app shows in its embedded view. */
export const webSite = new Hono()

const page = (title: string, body: unknown) =>
  html`<!doctype html>
    <html lang="zh-CN">
      <head>
        <meta charset="utf-8" />
        <meta name="viewport" content="width=device-width, initial-scale=1" />
        <title>${title}</title>
        <style>
          body {
            margin: 0;
            padding: 24px 20px 48px;
            color: #1f2940;
            font:
              16px/1.7 system-ui,
              sans-serif;
          }
          h1 {
            font-size: 22px;
          }
          h2 {
            margin-top: 28px;
            font-size: 17px;
          }
        </style>
      </head>
      <body>
        <h1>${title}</h1>
        ${body}
      </body>
    </html>`

for (const [path, { title, intro, sections }] of Object.entries(documents)) {
  const texts = Object.entries(sections).map(
    ([heading, text]) =>
      html`<h2>${heading}</h2>
        <p>${text}</p>`,
  )
  webSite.get(path, call => call.html(page(title, [html`<p>${intro}</p>`, ...texts])))
}

webSite.notFound(call => call.html(page('页面不存在', html`<p>这个页面不在本地后台里。</p>`), 404))
