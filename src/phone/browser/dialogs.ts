import './dialogs.css'
import { failure, success } from '../failure'
import { onBackKey } from '../pages/back-key'
import { holdFocus } from '../pages/hold-focus'
import type { NativeDialogs } from '../types'

interface Choice {
  text: string
  color?: string
}

/** The box of the phone's own dialogs, above everything that the app draws. */
export function phoneLayer(): HTMLElement {
  return document.querySelector<HTMLElement>('#phone') ?? document.body
}

export function element<Tag extends keyof HTMLElementTagNameMap>(tag: Tag, className: string, text = ''): HTMLElementTagNameMap[Tag] {
  const made = document.createElement(tag)
  made.className = className
  made.textContent = text
  return made
}

/** Shows a dialog of the phone and resolves to the index of the pressed button, or -1 for a tap beside it. */
export function ask(options: {
  title?: string
  content?: string | HTMLElement
  choices: Choice[]
  sheet?: boolean
  closable?: boolean
}): Promise<number> {
  return new Promise(resolve => {
    const shade = element('div', `phone-dialog${options.sheet ? ' phone-dialog--sheet' : ''}`)
    const card = element('div', 'phone-dialog__card')
    card.tabIndex = -1
    card.setAttribute('role', 'dialog')
    card.setAttribute('aria-label', options.title || '系统提示')
    if (options.title) card.append(element('h2', 'phone-dialog__title', options.title))
    if (typeof options.content === 'string') card.append(element('p', 'phone-dialog__content', options.content))
    else if (options.content) card.append(options.content)

    const close = (index: number) => {
      letGo()
      shade.remove()
      giveFocusBack()
      resolve(index)
    }
    const letGo = onBackKey(() => options.closable && close(-1))
    const buttons = element('div', 'phone-dialog__buttons')
    options.choices.forEach(({ text, color }, index) => {
      const button = element('button', 'phone-dialog__button', text)
      button.type = 'button'
      if (color) button.style.color = color
      button.onclick = () => close(index)
      buttons.append(button)
    })
    card.append(buttons)
    shade.append(card)
    if (options.closable) shade.onclick = event => event.target === shade && close(-1)
    phoneLayer().append(shade)
    const giveFocusBack = holdFocus(shade)
  })
}

export function browserDialogs(): NativeDialogs {
  let toast: HTMLElement | undefined
  let loading: HTMLElement | undefined

  return {
    async toast({ title = '', duration = 1500 }) {
      toast?.remove()
      const shown = element('div', 'phone-toast', title)
      shown.setAttribute('role', 'status')
      toast = shown
      phoneLayer().append(shown)
      setTimeout(() => shown.remove(), duration)
      return success('showToast')
    },

    async modal({ title, content, showCancel = true, confirmText = '确定', cancelText = '取消', confirmColor, editable, placeholderText }) {
      const field = element('input', 'phone-dialog__input')
      field.placeholder = placeholderText ?? ''
      field.value = editable ? (content ?? '') : ''
      const choices = [...(showCancel ? [{ text: cancelText }] : []), { text: confirmText, color: confirmColor }]
      const chosen = await ask({ title, content: editable ? field : content, choices })
      const confirm = chosen === choices.length - 1
      return { confirm, cancel: !confirm, ...(editable && confirm && { content: field.value }), errMsg: 'showModal:ok' }
    },

    async showLoading({ title = '', mask }) {
      loading?.remove()
      loading = element('div', `phone-loading${mask ? ' phone-loading--mask' : ''}`)
      loading.append(element('div', 'phone-toast', title))
      phoneLayer().append(loading)
      return success('showLoading')
    },

    async hideLoading() {
      loading?.remove()
      loading = undefined
      return success('hideLoading')
    },

    async actionSheet({ itemList, itemColor, title }) {
      const choices = [...itemList.map(text => ({ text, color: itemColor })), { text: '取消' }]
      const tapIndex = await ask({ title, choices, sheet: true, closable: true })
      if (tapIndex < 0 || tapIndex === itemList.length) throw failure('showActionSheet:fail cancel')
      return { tapIndex, errMsg: 'showActionSheet:ok' }
    },
  }
}
