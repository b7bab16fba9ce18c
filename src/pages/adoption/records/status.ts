import type { AdoptionPost } from '../post'

const LABELS: Record<string, [text: string, tone: string]> = {
  active: ['展示中', 'accepted'],
  paused: ['已暂停', 'muted'],
  adopted: ['已领养', 'adopted'],
  accepted: ['已接受', 'accepted'],
  rejected: ['已拒绝', 'rejected'],
}

/** The pill of a post or an application. */
export const statusPill = (status = '') => {
  const [text, tone] = LABELS[status] ?? ['待处理', 'pending']
  return { status: text, tone }
}

export const postPill = ({ deleted_at, status }: AdoptionPost) => (deleted_at ? { status: '已删除', tone: 'deleted' } : statusPill(status))
