import type { DiaryEntry, DiarySummary } from '../../src/pages/community/diary/diary'
import type { DiaryExportResult } from '../../src/pages/community/diary/export'
import { area, bodyOf, caller, idOf, momentOf, notFound, ok, pageOf, refuse, signedIn, type Call, type Paged } from '../http'
import { DAY } from '../times'
import { did } from '../user/deeds'
import type { User } from '../user/users'
import { addPost, newestFirst, posts, removePost, type Post } from './posts'
import { readEntry } from './writing'

export const diaryCalls = area()

const diariesOf = (user: User) => newestFirst(posts.filter(post => post.author === user && post.visibility === 'private'))

/** The entries between two moments; the end belongs to the next day or month. */
function askedDiaries(call: Call) {
  const start = momentOf(call.req.query('start_date'), '开始日期')
  const end = momentOf(call.req.query('end_date'), '结束日期')
  return { start, list: diariesOf(caller(call)).filter(({ createdAt }) => createdAt >= start && createdAt < end) }
}

const diaryFor = ({ id, author, text, images, createdAt }: Post): DiaryEntry => ({
  id,
  user_id: author.id,
  content: text,
  images,
  create_time: new Date(createdAt).toISOString(),
  like_count: 0,
  comment_count: 0,
})

diaryCalls.get('/diaries', signedIn, call => {
  const { items, pagination } = pageOf(call, askedDiaries(call).list, 50)
  return ok<Paged<{ diaries: DiaryEntry[] }>>(call, { diaries: items.map(diaryFor), pagination })
})

/** The month begins at the user's own midnight, so days are counted from there. */
diaryCalls.get('/diaries/calendar', signedIn, call => {
  const { start, list } = askedDiaries(call)
  const dayOf = ({ createdAt }: Post) => Math.floor((createdAt - start) / DAY) + 1
  const days = new Map(list.map(entry => [dayOf(entry), list.filter(other => dayOf(other) === dayOf(entry))]))
  const summaries = [...days].map(([day, entries]): DiarySummary => ({
    day,
    count: entries.length,
    cover: entries.find(({ images }) => images.length)?.images[0],
    text: entries[0]!.text,
    latest_diary_id: entries[0]!.id,
    latest_time: new Date(entries[0]!.createdAt).toISOString(),
  }))
  return ok<{ summaries: DiarySummary[] }>(call, { summaries })
})

diaryCalls.post('/diaries', signedIn, async call => {
  const author = caller(call)
  const entry = readEntry(author, await bodyOf(call))
  if (!entry.text && !entry.images.length) refuse(400, 'EMPTY_DIARY', '写点什么，或者放一张照片吧')
  const { id } = addPost({ ...entry, author, topics: [], visibility: 'private', audit: 'approved' })
  did(author, 'diary_written', id)
  return ok<{ diary: { id: number } }>(call, { diary: { id } })
})

diaryCalls.delete('/diaries/:id', signedIn, call => {
  const id = idOf(call.req.param('id'))
  removePost(diariesOf(caller(call)).find(post => post.id === id) ?? notFound('这篇日记不存在或已被删除'))
  return ok(call)
})

const exports = new Map<number, string>()

diaryCalls.post('/diaries/export', signedIn, call => {
  const { id } = caller(call)
  const reused = exports.has(id)
  const url = exports.get(id) ?? `${new URL(call.req.url).origin}/uploads/diaries/${crypto.randomUUID()}`
  exports.set(id, url)
  return ok<DiaryExportResult>(call, { url, reused })
})
