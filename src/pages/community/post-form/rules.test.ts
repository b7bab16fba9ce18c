import { expect, it } from 'vitest'

import { generateTitle, isReadyToSend, resolveVisibility } from './entry'
import { getActiveAlbumPhotoIds, isRemoteImage, resolveDraftMedia } from './media'
import { getNormalizedPollPayload, normalizePollForForm } from './poll'

const poll = (question: string, ...options: string[]) => ({ question, options: options.map(text => ({ text })) })

it('reads who may see a post from words, numbers and flags', () => {
  expect(['HIDDEN', 'private', 0, '0', false, 'public', 1, true, 'x', null].map(resolveVisibility)).toEqual([
    ...Array.from({ length: 5 }, () => 'private'),
    ...Array.from({ length: 5 }, () => 'public'),
  ])
})

it('cuts a title out of the text, and no emoji in half', () => {
  expect([generateTitle(' 好 '), generateTitle(' '), generateTitle('长'.repeat(31))]).toEqual(['好', '养宠分享', `${'长'.repeat(30)}...`])
  expect(generateTitle(`${'长'.repeat(29)}🐶汪`)).toBe(`${'长'.repeat(29)}...`)
})

it('sends a poll only when it is complete, each option once', () => {
  expect(getNormalizedPollPayload(poll(' 吃什么 ', 'A', 'A ', 'B', ''))).toEqual({ question: '吃什么', options: ['A', 'B'] })
  for (const incomplete of [null, poll('', 'A', 'B'), poll('吃', 'A', 'A'), poll('吃', ...'ABCDEFG')])
    expect(getNormalizedPollPayload(incomplete)).toBeNull()
  expect(normalizePollForForm({ question: ' 吃 ', options: [{ option_text: 'A' }, {}] })).toEqual(poll('吃', 'A', ''))
  expect([normalizePollForForm({ question: '' }), normalizePollForForm('x')]).toEqual([null, null])
})

it.each([
  [{ content: ' ' }, false],
  [{ content: '好' }, true],
  [{ content: '长'.repeat(601) }, false],
  [{ images: 1 }, true],
  [{ poll: poll('吃', 'A', 'B') }, true],
  [{ content: '好', poll: poll('吃', 'A', '') }, false],
  [{ poll: poll('吃', 'A', ''), editing: true }, true],
])('knows that %j can be sent: %s', (entry, ready) => {
  expect(isReadyToSend({ content: '', images: 0, poll: null, editing: false, ...entry })).toBe(ready)
})

it('takes the pictures of a draft, and the album photos among them', () => {
  const albumImages = [{ id: '1', url: 'https://a/1.jpg' }, { id: 2, url: ' https://a/2.jpg?w=3 ' }, { id: 0, url: 'x' }, { id: 4 }]
  const images = ['https://a/2.jpg#x', { image_url: 'blob:3' }, ...Array.from({ length: 10 }, (_, index) => `https://b/${index}`)]
  const media = resolveDraftMedia({ images, albumImages })
  expect([media.images.length, media.albumImages.map(({ id }) => id)]).toEqual([9, [2]])
  expect(resolveDraftMedia({ images: [], albumImages }).images).toEqual(['https://a/1.jpg', 'https://a/2.jpg?w=3'])
  expect(getActiveAlbumPhotoIds(media.albumImages, ['https://b/1'])).toEqual([])
})

it('uploads whatever is only on this phone', () => {
  const local = ['file://a', 'wxfile://a', 'data:image/png', 'http://tmp/a', 'HTTP://a/b', 'blob:http://a', '']
  expect([local.filter(isRemoteImage), isRemoteImage(' https://a/b ')]).toEqual([[], true])
})
