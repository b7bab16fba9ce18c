import './privacy.css'
import { ask, element, phoneLayer } from '../browser/dialogs'
import { browserStorage } from '../browser/storage'
import { phone } from '../current'
import type { PrivacyPrompt, PrivacyQuestion } from '../types'

/** Holds the version that was agreed to. An automated browser that sets it isn't asked. */
const AGREED = 'privacy-agreed'

/** Asks until the user agrees; whoever refuses leaves the app, and is asked again when opening it. */
export async function askForPrivacyConsent({ version, questions }: PrivacyPrompt, unit: string) {
  const storage = browserStorage(`${unit}-system:`)
  if (storage.get(AGREED) === version) return
  while (!(await agreesToOne(questions))) await openedFromHomeScreen()
  storage.set(AGREED, version)
}

async function agreesToOne(questions: PrivacyQuestion[]): Promise<boolean> {
  for (const { title, refuse, accept, ...question } of questions) {
    const choices = [
      { text: refuse, color: '#8E8E93' },
      { text: accept, color: '#007AFF' },
    ]
    if ((await ask({ title, content: draw(question), choices })) === 1) return true
  }
  return false
}

function draw({ message, note }: Pick<PrivacyQuestion, 'message' | 'note'>): HTMLElement {
  const content = element('div', 'phone-privacy')
  for (const parts of message) {
    const paragraph = element('p', '')
    paragraph.append(...parts.map(part => (typeof part === 'string' ? part : link(part))))
    content.append(paragraph)
  }
  if (note) content.append(element('p', 'phone-privacy__note', note))
  return content
}

function link({ text, href }: { text: string; href: string }) {
  const made = element('a', '', text)
  made.href = phone.webPages.address(href)
  made.target = '_blank'
  made.rel = 'noopener'
  return made
}

/** The phone without the app, until its icon is tapped. */
function openedFromHomeScreen(): Promise<void> {
  return new Promise(resolve => {
    const screen = element('div', 'phone-home')
    const icon = element('button', 'phone-home__app', 'Pawlyra')
    icon.type = 'button'
    icon.onclick = () => {
      screen.remove()
      resolve()
    }
    const logo = element('img', 'phone-home__icon')
    logo.src = '/static/logo.png'
    logo.alt = ''
    icon.prepend(logo)
    screen.append(icon)
    phoneLayer().append(screen)
  })
}
