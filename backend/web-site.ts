import { Hono } from 'hono'
import { html } from 'hono/html'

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

webSite.get('/pet-user.html', call =>
  call.html(
    page(
      '服务协议',
      html`<p>欢迎使用 Pawlyra。本页是本地后台的示例文本。</p>
        <h2>一、账号</h2>
        <p>你使用手机号登录，并对账号下的行为负责。</p>
        <h2>二、内容</h2>
        <p>请只发布你有权发布的内容，友善对待每一位宠友和每一只宠物。</p>`,
    ),
  ),
)

webSite.get('/pet-privacy.html', call =>
  call.html(
    page(
      '隐私政策',
      html`<p>我们只收集提供服务所必需的信息。本页是本地后台的示例文本。</p>
        <h2>一、我们收集什么</h2>
        <p>手机号、宠物资料和你主动发布的内容。</p>
        <h2>二、你的选择</h2>
        <p>你可以随时更正、导出或删除自己的信息。</p>`,
    ),
  ),
)

webSite.notFound(call => call.html(page('页面不存在', html`<p>这个页面不在本地后台里。</p>`), 404))
