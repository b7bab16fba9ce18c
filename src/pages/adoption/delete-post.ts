import type { AdoptionPost } from './post'

export const deletePostQuestion = (post?: AdoptionPost) => ({
  title: '删除确认',
  content:
    post?.status === 'adopted' ? '删除后将保留归档记录，只有你和成功领养人还能继续查看。' : '删除后将无法恢复，相关意向也会一并移除。',
  confirmText: '删除',
})
