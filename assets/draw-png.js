// Draws the PNG pictures of `assets/png`: `node assets/draw-png.js`, after a change to them.
import { writeFile } from 'node:fs/promises'
import { chromium } from '@playwright/test'
import { runnerImport } from 'vite'

import { findChromium } from '../e2e/find-chromium.js'

const { draw, drawing, svg } = (await runnerImport('./assets/draw.ts')).module

const ground = (from, to, corner = 0) =>
  `<linearGradient id="g" x2="0" y2="1"><stop stop-color="${from}"/><stop offset="1" stop-color="${to}"/></linearGradient>` +
  `<rect width="256" height="256" rx="${corner}" fill="url(#g)"/>`
const placed = (x, y, scale, content) => `<g transform="translate(${x} ${y}) scale(${scale})">${content}</g>`

const pictures = {
  logo: svg(256, ground('#FF9A76', '#FF6A3D', 60) + placed(40, 38, 0.69, drawing('paw-print-fill', '#fff'))),
  avatar: svg(
    256,
    ground('#FFF1EA', '#FFDFD2') + '<g fill="#FFB59B"><circle cx="128" cy="104" r="46"/><ellipse cx="128" cy="242" rx="88" ry="74"/></g>',
  ),
  pet: svg(256, ground('#FFF3E0', '#FFDDBF') + placed(48, 46, 0.625, drawing('paw-print-fill', '#FFA07F'))),
  placeholder: svg(256, ground('#F8F5F2', '#F1ECE8') + placed(80, 80, 0.375, drawing('image-duotone', '#C9BFB8'))),
  'empty-detail': draw({ picture: 'article', corner: 'magnifying-glass-bold' }),
  'empty-reviews': draw({ picture: 'chat-centered-text', corner: 'star-fill' }),
}

const browser = await chromium.launch({ executablePath: findChromium() })
const page = await browser.newPage({ viewport: { width: 256, height: 256 } })
for (const [name, picture] of Object.entries(pictures)) {
  await page.setContent(`<style>body { margin: 0 } svg { display: block }</style>${picture}`)
  await writeFile(new URL(`./png/${name}.png`, import.meta.url), await page.screenshot({ omitBackground: true }))
}
await browser.close()
