import { html } from 'hono/html'

/** A page of the web site, as every one of them looks. */
export const page = (title: string, body: unknown) =>
  html`<!doctype html>
    <html lang="zh-CN">
      <head>
        <meta charset="utf-8" />
        <meta name="viewport" content="width=device-width, initial-scale=1" />
        <meta name="color-scheme" content="only light" />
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
