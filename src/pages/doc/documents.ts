/** The service's documents, by the names under which other pages ask for them. */
const documents = new Map([
  ['service', { path: '/pet-user.html', title: '用户服务协议' }],
  ['privacy', { path: '/pet-privacy.html', title: '隐私政策' }],
  ['vip-service', { path: '/pet-vip-service.html', title: '会员服务协议' }],
  ['vip-renew', { path: '/pet-vip-renew.html', title: '自动续费说明' }],
  ['consumer-protection', { path: '/consumer-protection.html', title: '消费者权益保障说明' }],
])

export const documentOf = (type = '') => documents.get(type) ?? documents.get('service')!
