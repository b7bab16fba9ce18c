import type { AdoptionQuestion, AssuranceSnapshot } from '../../src/pages/adoption/post'

/** What every applicant is asked. The choices come in the three forms that the service has stored over the years. */
export const questions: AdoptionQuestion[] = [
  {
    id: 1,
    question_text: '你现在住在哪里？',
    question_type: 'single',
    is_required: true,
    options: ['自己的房子', '租房，房东同意养宠', '和家人同住'],
  },
  { id: 2, question_text: '养过宠物吗？', question_type: 'single', is_required: true, options: '["正在养", "以前养过", "第一次养"]' },
  {
    id: 3,
    question_text: '出差或旅行时谁来照顾TA？',
    question_type: 'multi',
    is_required: true,
    options: '家人,朋友,上门喂养,宠物寄养',
  },
  { id: 4, question_text: '为什么想领养TA？', question_type: 'text', is_required: true, placeholder: '说说是什么打动了你' },
  {
    id: 5,
    question_text: '还想告诉送养人什么？',
    question_type: 'text',
    is_required: false,
    placeholder: '比如家里的布置、作息、猫砂盆放哪',
  },
]

export const publishAssurance: AssuranceSnapshot = {
  badgeText: '实名申请',
  detailTitle: '该送养信息仅向完成平台实名核验的用户开放申请',
  detailDescription: '发布者要求申请人完成平台实名核验后再提交申请，减少无效沟通，也让交接更安心。',
  lockTitle: '完成平台实名核验后可提交领养申请',
  lockDescription: '该送养信息仅向完成平台实名核验的用户开放申请，完成实名后即可提交。',
  ctaText: '去完成实名核验',
  benefits: ['申请人需先完成平台实名档案核验', '含证件信息核验与实人认证链路', '帮助筛掉资料不完整的低质量申请'],
}
