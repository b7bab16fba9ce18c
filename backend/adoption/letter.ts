import { createHash } from 'node:crypto'

import { dayAt } from '../times'
import { keepDrawing } from '../uploads'
import { findUser } from '../user/users'
import type { Agreement } from './records'

export const TITLE = '宠物领养承诺书'

/** What both sides promise, page by page. */
export const letterPages = ({ petName }: Agreement): [heading: string, paragraphs: string[]][] => [
  [
    TITLE,
    [
      `甲方自愿把“${petName}”交给乙方照顾，乙方自愿领养，从此是一家人。`,
      '一、甲方如实告知它的年龄、健康、疫苗和脾气，不隐瞒病史。',
      '二、领养不收取任何费用；疫苗、绝育等已发生的费用由双方另行商量。',
      '三、交接时双方一起确认它的状态，并交付疫苗本等资料。',
    ],
  ],
  [
    '乙方承诺',
    [
      '一、给它干净的水、合适的食物和安全的家，窗户装好纱窗。',
      '二、按时免疫、驱虫，适龄绝育，生病及时就医。',
      '三、不遗弃、不虐待、不转卖；确实无法继续照顾时，先联系甲方。',
      '四、接受甲方在约定时间的回访，如实说说它的近况。',
    ],
  ],
]

const escaped = (text: string) => text.replace(/[&<>"]/g, sign => `&#${sign.charCodeAt(0)};`)

/** SVG breaks no lines by itself; none begins with a comma. */
const linesOf = (text: string, length = 22) => text.match(new RegExp(`.{1,${length}}[，。；、：”]*`, 'gu')) ?? []

const write = (text: string, y: number, size = 30, more = '') =>
  `<text x="80" y="${y}" font-size="${size}" fill="#1f2940" ${more}>${escaped(text)}</text>`

function drawPage([heading, paragraphs]: [string, string[]], notes: string[]): string {
  let y = 230
  const body = paragraphs.flatMap(paragraph => {
    y += 30
    return linesOf(paragraph).map(line => write(line, (y += 52)))
  })
  const foot = notes.map((note, index) => write(note, 1010 + index * 46, 26))
  return `<svg xmlns="http://www.w3.org/2000/svg" width="840" height="1188" viewBox="0 0 840 1188" font-family="sans-serif"><rect width="840" height="1188" fill="#fffdf9"/><rect x="28" y="28" width="784" height="1132" rx="20" fill="none" stroke="#f0d9c8" stroke-width="3"/>${write(heading, 150, 46, 'font-weight="700"')}<path d="M80 190h680" stroke="#f05a28" stroke-width="4"/>${body.join('')}${foot.join('')}</svg>`
}

/** The finished letter as pictures, with the names of both sides. */
export function createLetter(agreement: Agreement): { pages: string[]; hash: string } {
  const { contractNo, signers } = agreement
  const [giver, adopter] = signers.map(({ userId, signedAt }) => `${findUser(userId)?.nickname}  ${dayAt(signedAt!)}`)
  const notes = [`编号：${contractNo}`, `甲方（送养人）：${giver}`, `乙方（领养人）：${adopter}`]
  const drawn = letterPages(agreement).map(page => drawPage(page, notes))
  return {
    pages: drawn.map(page => keepDrawing('agreement', page)),
    hash: createHash('sha256').update(drawn.join('')).digest('hex'),
  }
}
