import { preloadPictures } from '@/phone'

const picture = (name: string) => `/static/tabbar/${name}.svg`

export const CENTRE_PICTURE = picture('medical-cross')
export const TABS = [
  { text: '首页', path: '/pages/index/index', picture: picture('home-inactive'), selected: picture('home-active') },
  { text: '发现', path: '/pages/activity/index', picture: picture('activity-inactive'), selected: picture('activity-active') },
  { text: '消息', path: '/pages/im/index', picture: picture('message-inactive'), selected: picture('message-active') },
  { text: '我的', path: '/pages/user/index', picture: picture('profile-inactive'), selected: picture('profile-active') },
]

// The launch page fetches this script ahead: home never stands there without the pictures of its bar.
preloadPictures(CENTRE_PICTURE, ...TABS.flatMap(tab => [tab.picture, tab.selected]))
