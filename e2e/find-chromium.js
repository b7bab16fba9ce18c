// The roads run in the machine's own Chromium. Where there is none, this installs Debian's package when it may.
import { execFileSync } from 'node:child_process'
import { accessSync, constants } from 'node:fs'
import { delimiter, join } from 'node:path'
import { pathToFileURL } from 'node:url'

import { chromium } from '@playwright/test'

/** No PATH leads to them. */
const CHROME = ['/Applications/Google Chrome.app/Contents/MacOS/Google Chrome', 'C:/Program Files/Google/Chrome/Application/chrome.exe']

export function findChromium() {
  if (process.env.CHROMIUM) return process.env.CHROMIUM
  const folders = (process.env.PATH ?? '').split(delimiter)
  const named = folders.flatMap(folder => ['chromium', 'chromium-browser', 'google-chrome'].map(name => join(folder, name)))
  return [...named, ...CHROME].find(isProgram) ?? installedHere()
}

/** What `npx playwright install chromium` brings, on a system that it knows. */
function installedHere() {
  try {
    return [chromium.executablePath()].find(isProgram)
  } catch {
    return undefined
  }
}

function isProgram(file) {
  try {
    accessSync(file, constants.X_OK)
    return true
  } catch {
    return false
  }
}

function install() {
  const apt = (...args) =>
    execFileSync('apt-get', args, { stdio: ['ignore', 'ignore', 'inherit'], env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' } })
  apt('update')
  apt('install', '-y', 'chromium', 'fonts-noto-cjk', 'fonts-noto-color-emoji')
}

if (import.meta.url === pathToFileURL(process.argv[1] ?? '').href && !findChromium()) {
  try {
    install()
  } catch {
    console.error('The roads need Chromium: install it, run "npx playwright install chromium", or name yours in CHROMIUM.')
    process.exit(1)
  }
}
