import { formatBadgeCount } from '@/utils/chat/messages'

export interface MenuEntry {
  key: 'pets' | 'diary' | 'mallOrders' | 'address' | 'agreements' | 'allFeatures' | 'service' | 'feedback'
  title: string
  icon: string
  colour: string
}

/** What a row opens; customer service is a chat with whoever is free. */
export const TARGETS: Record<Exclude<MenuEntry['key'], 'service'>, string> = {
  pets: '/pages/pet/index',
  diary: '/pages/community/diary',
  mallOrders: '/pages/mall/order-list',
  address: '/pages/address/index',
  agreements: '/pages/agreement/index',
  allFeatures: '/pages/feature/index',
  feedback: '/pages/user/opinion-box',
}

export const menuSections: { title: string; rows: MenuEntry[] }[] = [
  {
    title: '宠物档案',
    rows: [
      { key: 'pets', title: '我的宠物', icon: 'paw', colour: '#FF8A3D' },
      { key: 'diary', title: '养宠日记', icon: 'diary', colour: '#34C759' },
    ],
  },
  {
    title: '我的订单',
    rows: [
      { key: 'mallOrders', title: '商城订单', icon: 'bag', colour: '#CB30E0' },
      { key: 'address', title: '我的地址', icon: 'location', colour: '#34C759' },
      { key: 'agreements', title: '我的协议', icon: 'document', colour: '#00C3D0' },
      { key: 'allFeatures', title: '全部功能', icon: 'grid', colour: '#8E8E93' },
    ],
  },
  {
    title: '帮助与服务',
    rows: [
      { key: 'service', title: '在线客服', icon: 'headset', colour: '#FF8A3D' },
      { key: 'feedback', title: '用户反馈', icon: 'feedback', colour: '#0088FF' },
    ],
  },
]

export const formatMetricCount = (count: unknown) => formatBadgeCount(Math.max(0, Number(count) || 0))
