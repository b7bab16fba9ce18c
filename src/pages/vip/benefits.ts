import { fieldsOf } from '@/utils/record'
import { firstText } from '@/utils/text'

interface BenefitCard {
  key: string
  title: string
  description: string
}

interface Preset extends BenefitCard {
  /** A benefit whose text holds one of these belongs here. */
  words: string[]
}

const preset = (key: string, title: string, description: string, words: string): Preset => ({
  key,
  title,
  description,
  words: words.split(' '),
})

const VIP_BENEFIT_PRESETS = [
  preset('reminder', '全面提醒', '健康预警及时通知', '提醒 通知 消息 预警 日程 服务 响应'),
  preset('record', '健康档案', '宠物专属健康记录', '档案 记录 病历 模板 报告 喂养 康复 健康'),
  preset('discount', '专属折扣', '服务最高9折优惠', '折扣 优惠 券 礼包 活动 减免 立减 省'),
  preset('booking', '免费预约', '预约零手续费', '预约 上门 接诊 排期 优先 体验'),
  preset('guard', '服务保障', '纠纷先行赔付', '保障 赔付 赔偿 售后 争议 安心 保护'),
  preset('service', '专属客服', '7×24小时在线', '客服 顾问 咨询 支持 管家 专属'),
]
const LONGEST_TITLE = 6

function buildBenefitCard(entry: unknown, index: number): BenefitCard {
  const { title, label, name, desc, description } = fieldsOf(entry)
  const given = firstText(title, label, name, typeof entry === 'string' ? entry : '')
  const told = firstText(desc, description)
  const text = `${given} ${told}`
  const found =
    VIP_BENEFIT_PRESETS.find(({ words }) => words.some(word => text.includes(word))) ??
    VIP_BENEFIT_PRESETS[index % VIP_BENEFIT_PRESETS.length]!
  const shown = given || found.title
  const below = told || (shown === found.title ? found.description : shown)
  return { key: found.key, title: shown.length > LONGEST_TITLE || shown === below ? found.title : shown, description: below }
}

export const benefitCards = (benefits: unknown[]): BenefitCard[] =>
  benefits.length
    ? benefits.slice(0, 6).map(buildBenefitCard)
    : VIP_BENEFIT_PRESETS.map(({ key, title, description }) => ({ key, title, description }))
