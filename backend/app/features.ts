import type { FeatureItem, FeatureSection } from '../../src/pages/feature/choice'
import { area, ok } from '../http'

const icon = (name: string) => `/static/icons/user-center/${name}.svg`
const feature = (
  id: number,
  name: string,
  description: string,
  target_value: string,
  drawing: string,
  colour: string,
  more = {},
): FeatureItem => ({
  id,
  name,
  description,
  target_value,
  icon: icon(drawing),
  icon_background: colour,
  ...more,
})

const [ORANGE, GREEN, VIOLET, TEAL, GREY] = ['#ff8a3d', '#34a853', '#b04bd6', '#00a3b0', '#8e8e93']

/** Every page that has no button of its own can be reached here too. */
export const sections: { id: number; name: string; items: FeatureItem[] }[] = [
  {
    id: 1,
    name: '宠物与健康',
    items: [
      feature(101, '我的宠物', '档案、相册和协作者', '/pages/pet/index', 'paw', ORANGE),
      feature(102, '健康记录', '体重、饮食、疫苗和账单', '/pages/weight/index', 'diary', GREEN, {
        metadata: { quick_action_default_display_mode: 'full' },
      }),
      feature(103, '宠物相册', '把成长瞬间收在一起', '/pages/pet/album', 'grid', VIOLET),
      feature(104, '虚拟宠物', '不掉毛的那一只', '/pages/pet/virtual', 'paw', TEAL),
    ],
  },
  {
    id: 2,
    name: '社区',
    items: [
      feature(201, '养宠日记', '只写给自己看也行', '/pages/community/diary', 'diary', GREEN),
      feature(202, '我喜欢的', '点过赞的分享', '/pages/community/liked-posts', 'feedback', ORANGE),
      feature(203, '附近宠友', '看看谁住得近', '/pages/activity/nearby-friends', 'location', VIOLET),
      feature(204, '养宠知识', '文章和小课堂', '/pages/blog/index', 'document', TEAL),
      feature(205, '领养', '给毛孩子找个家', '/pages/adoption/index', 'paw', VIOLET),
    ],
  },
  {
    id: 3,
    name: '成长与福利',
    items: [
      feature(301, '成长等级', '看看自己走到哪了', '/pages/user/level', 'grid', ORANGE),
      feature(302, '任务中心', '做任务，攒成长值', '/pages/user/tasks', 'document', GREEN),
      feature(303, '贴纸橱窗', '收集闪光瞬间', '/pages/user/stickers', 'grid', VIOLET),
      feature(304, '领券中心', '省下的都是罐头钱', '/pages/coupon/center', 'coupon', ORANGE),
      feature(305, '我的优惠券', '别忘了用', '/pages/coupon/index', 'coupon', TEAL),
    ],
  },
  {
    id: 4,
    name: '购物与服务',
    items: [
      feature(401, '宠物商城', '主粮、玩具和猫抓板', '/pages/mall/index', 'bag', VIOLET),
      feature(402, '收藏的商品', '等一个合适的时候', '/pages/mall/favorite-products', 'bag', ORANGE),
      feature(403, '意见箱', '每一条都有人看', '/pages/user/opinion-box', 'feedback', GREY, {
        quick_action_supported: false,
        quick_action_support_text: '不支持快捷',
      }),
    ],
  },
]

export const features = area()

features.get('/features', call => ok<{ sections: FeatureSection[] }>(call, { sections }))
