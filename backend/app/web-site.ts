import { Hono } from 'hono'
import { html } from 'hono/html'

import { signPage } from '../adoption/sign-page'
import { blogPages } from '../discover/blog'
import { identityCheck } from '../user/identity-check'
import { documents } from './documents'
import { page } from './web-page'

/** The service's own web site, which the app shows in its embedded view. */
export const webSite = new Hono()

for (const [path, { title, intro, sections }] of Object.entries(documents)) {
  const texts = Object.entries(sections).map(
    ([heading, text]) =>
      html`<h2>${heading}</h2>
        <p>${text}</p>`,
  )
  webSite.get(path, call => call.html(page(title, [html`<p>${intro}</p>`, ...texts])))
}

webSite.route('/', signPage)
webSite.route('/', blogPages)
webSite.route('/', identityCheck)

webSite.notFound(call => call.html(page('页面不存在', html`<p>这个页面不在本地后台里。</p>`), 404))
