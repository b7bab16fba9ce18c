import { expect, it } from 'vitest'

import { buildAdoptionShareOptions } from './share'

it.each([
  {
    what: 'a full post',
    post: { id: 7, pet_name: ' 豆豆 ', photos: ['a.jpg'], story: ' 乖\n\t得很 ', district: '徐汇区', city: '上海市' },
    title: '宠物领养 | 豆豆正在找新家',
    text: '宠物领养 | 豆豆正在找新家\n乖 得很\n所在地区：徐汇区\n打开Pawlyra App 查看领养详情',
  },
  {
    what: 'a post that says nothing',
    post: { id: 7, photos: [] },
    title: '宠物领养信息',
    text: '宠物领养信息\n查看照片、送养说明和领养要求\n打开Pawlyra App 查看领养详情',
  },
])('words $what', ({ post, title, text }) =>
  expect(buildAdoptionShareOptions(post)).toMatchObject({ postId: 7, shareTitle: title, shareText: text }),
)

it('cuts a long title once, for the text as well', () => {
  const { shareTitle, shareText } = buildAdoptionShareOptions({ pet_name: '长'.repeat(40) })
  expect(shareTitle).toHaveLength(35)
  expect(shareText.split('\n')[0]).toBe(shareTitle)
})
