import { Hono } from 'hono'
import { html, raw } from 'hono/html'

import { page } from '../app/web-page'
import { runningCheck } from './verification'

const style = raw(`<style>
  body { text-align: center; background: #fff8f2; }
  .face { width: 200px; height: 200px; margin: 32px auto; border: 4px solid #f05a28; border-radius: 50%; background: #fff; }
  button { width: 100%; min-height: 48px; margin-top: 12px; color: #b93c0a; font: inherit; font-weight: 600; background: #ffe3d8; border: 0; border-radius: 24px; }
  button.main { color: #fff; background: #ee5426; }
</style>`)

const sendBack = raw(`<script>parent.postMessage([{ action: 'goBack', from: 'aliyun-cert' }], '*')</script>`)

/** Stands in for the service that compares a face with a card: whoever develops says how the check ended. */
export const identityCheck = new Hono()

identityCheck.get('/verify/h5', call => {
  const ticket = call.req.query('ticket')
  if (!runningCheck(ticket)) return call.html(page('认证已过期', html`<p>请返回后重新发起认证。</p>`), 404)
  return call.html(
    page('人脸核验', [
      style,
      html`<svg class="face" viewBox="0 0 100 100" fill="none" stroke="#5c6478" stroke-width="4" stroke-linecap="round">
          <path d="M36 40v6M64 40v6M34 62q16 14 32 0" />
        </svg>
        <p>请正对镜头，缓慢眨眼。</p>
        <form method="post" action="/verify/h5">
          <input type="hidden" name="ticket" value="${ticket}" />
          <button class="main" name="result" value="passed">模拟核验通过</button>
          <button name="result" value="failed">模拟核验未通过</button>
        </form>`,
    ]),
  )
})

identityCheck.post('/verify/h5', async call => {
  const { ticket, result } = await call.req.parseBody()
  const check = runningCheck(String(ticket))
  if (check) check.passed = result === 'passed'
  return call.html(page('核验已完成', [style, html`<p>正在返回……</p>`, sendBack]))
})
