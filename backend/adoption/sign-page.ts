import { randomBytes } from 'node:crypto'

import { Hono } from 'hono'
import { html, raw } from 'hono/html'

import { page } from '../app/web-page'
import { MINUTE } from '../times'
import { findUser, type User } from '../user/users'
import { redeemWebTicket } from '../user/web-tickets'
import { agreementRecord, signerOf } from './agreements'
import { letterPages, TITLE } from './letter'
import type { Agreement } from './records'
import { agreements, nextSigner, sign, statusOf } from './store'

const VISIT_LIFE = 30 * MINUTE

interface Visit {
  user: User
  agreement: Agreement
  expiresAt: number
}

/** Who has an agreement open, by the key that only their page knows. */
const visits = new Map<string, Visit>()

const style = raw(`<style>
  body { background: #fff8f2; }
  .letter { margin: 0 -4px; padding: 4px 16px 16px; background: #fff; border-radius: 14px; }
  .letter p { margin: 10px 0; }
  .parties { margin: 20px 0; padding: 0; list-style: none; }
  .parties li { display: flex; justify-content: space-between; gap: 12px; padding: 12px 0; border-bottom: 1px solid #f0eae4; }
  .parties b { color: #1d7a4f; font-weight: 600; }
  .parties i { color: #5c6478; font-style: normal; }
  label { display: flex; gap: 10px; align-items: center; min-height: 44px; }
  input[type=checkbox] { width: 20px; height: 20px; accent-color: #f05a28; }
  button { width: 100%; min-height: 48px; margin-top: 12px; color: #b93c0a; font: inherit; font-weight: 600; background: #ffe3d8; border: 0; border-radius: 24px; }
  button.main { color: #fff; background: #ee5426; }
  .done { margin: 0 0 20px; padding: 14px 16px; color: #1d7a4f; background: #e6f5ec; border-radius: 14px; }
  .note { margin: 0 0 20px; padding: 14px 16px; color: #5c6478; background: #f7f4f0; border-radius: 14px; }
</style>`)

/** What a button of the page asks of the app around it. */
const tellApp = (message: object, label: string, main = false) =>
  html`<button type="button" class="${main ? 'main' : ''}" data-message="${JSON.stringify(message)}">${label}</button>`

const script = raw(`<script>
  for (const button of document.querySelectorAll('[data-message]'))
    button.onclick = () => parent.postMessage([JSON.parse(button.dataset.message)], '*')
</script>`)

const STATES = {
  signing: '',
  completed: '双方都已签署，承诺书正在归档。',
  expired: '承诺书已过期，不能再签署。',
  cancelled: '承诺书已取消，不能再签署。',
}

function signPageOf({ user, agreement }: Visit, key: string, signedNow = false) {
  const own = signerOf(agreement, user)!
  const mayNow = nextSigner(agreement) === own
  const { id, title = TITLE } = agreementRecord(agreement, user)
  const waiting = own.signedAt ? '你已签署，等待对方完成签署。' : '还没有轮到你，对方签署后会通知你。'

  return page(title, [
    style,
    signedNow ? html`<p class="done" role="status">签署成功</p>` : '',
    mayNow ? '' : html`<p class="note">${STATES[statusOf(agreement)] || waiting}</p>`,
    html`<section class="letter">
      ${letterPages(agreement).map(([heading, paragraphs]) => html`${heading === TITLE ? '' : html`<h2>${heading}</h2>`}${paragraphs.map(text => html`<p>${text}</p>`)}`)}
    </section>`,
    html`<ul class="parties">
      ${agreement.signers.map(
        ({ slot, userId, signedAt }) =>
          html`<li>
            <span>${slot === 'giver' ? '甲方（送养人）' : '乙方（领养人）'} ${findUser(userId)?.nickname}</span
            >${signedAt ? html`<b>已签署</b>` : html`<i>${statusOf(agreement) === 'signing' ? '待签署' : '未签署'}</i>`}
          </li>`,
      )}
    </ul>`,
    mayNow
      ? html`<form method="post" action="/agreement/sign">
          <input type="hidden" name="key" value="${key}" />
          <label><input type="checkbox" required />我已阅读并同意以上承诺</label>
          <button class="main">确认签署</button>
        </form>`
      : tellApp({ action: 'openAgreementDetail', instanceId: id, title }, '查看承诺书', true),
    tellApp({ action: 'closeAgreement' }, mayNow ? '稍后再签' : '返回'),
    script,
  ])
}

const refused = (text: string) =>
  page('无法签署', [style, html`<p class="note">${text}</p>`, tellApp({ action: 'closeAgreement' }, '返回'), script])

/** Where giver and adopter sign. The app opens it with a ticket, which tells who they are. */
export const signPage = new Hono()

signPage.get('/agreement/sign', call => {
  // The app first asks whether anybody is there; that must not use up the ticket.
  if (call.req.method === 'HEAD') return call.body(null)
  const user = redeemWebTicket(call.req.query('ticket'))
  if (!user) return call.html(refused('登录已过期，请返回后重新打开。'), 401)
  const agreement = agreements.find(({ id }) => id === Number(call.req.query('instanceId')))
  if (!agreement || !signerOf(agreement, user)) return call.html(refused('没有找到这份承诺书。'), 404)
  const key = randomBytes(24).toString('base64url')
  const visit = { user, agreement, expiresAt: Date.now() + VISIT_LIFE }
  visits.set(key, visit)
  return call.html(signPageOf(visit, key))
})

signPage.post('/agreement/sign', async call => {
  const key = String((await call.req.parseBody()).key ?? '')
  const visit = visits.get(key)
  if (!visit || visit.expiresAt < Date.now()) return call.html(refused('页面已过期，请返回后重新打开。'), 401)
  const { agreement, user } = visit
  const own = nextSigner(agreement)
  const mayNow = own !== undefined && own === signerOf(agreement, user)
  if (mayNow) sign(agreement, own)
  return call.html(signPageOf(visit, key, mayNow))
})
