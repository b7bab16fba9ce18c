import { formatAgo, MINUTE } from '@/utils/dates'
import { trimmed } from '@/utils/text'

import { isArchive, sterilizedLabel, type AdoptionPost } from '../post'

export const publishedLabel = (time?: string) => formatAgo(time, 'YYYY-MM-DD', { soon: 5 * MINUTE }) || '未知'

export const petName = (post: AdoptionPost) => trimmed(post.pet_name) || '宠物'

export function petTitle(post: AdoptionPost): string {
  const breed = trimmed(post.pet_breed_name)
  return petName(post) + (breed && `（${breed}）`)
}

export const metricsOf = (post: AdoptionPost) =>
  [
    ['品类', post.pet_type_name || post.pet_breed_name],
    ['绝育', sterilizedLabel(post.sterilized)],
    ['年龄', post.age_label],
  ].map(([label, value]) => ({ label, value: trimmed(value) || '未填写' }))

export function roleOf(post: AdoptionPost): string {
  if (isArchive(post)) return post.is_owner ? '归档记录' : '领养完成'
  return post.is_owner ? '发布中' : '创建者'
}

export const descriptionOf = ({ remark, story }: AdoptionPost) => trimmed(remark || story) || '发布者暂未填写描述'

export function assuranceTexts({ assurance_snapshot: texts = {} }: AdoptionPost) {
  return {
    title: texts.detailTitle || '该送养信息仅向完成平台实名核验的用户开放申请',
    text:
      texts.detailDescription || texts.lockDescription || '发布者要求申请人完成平台实名核验后再提交申请，减少无效沟通，也让交接更安心。',
  }
}
