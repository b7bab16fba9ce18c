import { emoji } from '../src/config/emoji.ts'

/** An icon: a Phosphor drawing in one colour. */
export interface Icon {
  draw: string
  color: string
}

/** A larger picture, for an empty list or a result: a drawing on a soft ground, with a small one in the corner. */
export interface Picture {
  picture: string
  corner: string
  tone?: keyof typeof tones
}

export interface Emoji {
  emoji: string
}

const brand = '#FF7043'
const accent = '#FF8A65'
const ink = '#2E2B2A'
const soft = '#66605D'
const muted = '#9A9491'
const faint = '#CBC5C1'
const white = '#FFFFFF'
const danger = '#F04438'
const success = '#22A55E'
const amber = '#FFA015'
const blue = '#3B82F6'
const pink = '#FF6B93'
const purple = '#B06BE8'

export const tones = {
  warm: { line: accent, fill: '#FFDCCD', ground: '#FFF1EA' },
  calm: { line: '#A08F86', fill: '#E9DFD9', ground: '#F7F3F0' },
  blue: { line: '#0289C9', fill: '#BFE4F5', ground: '#EAF6FC' },
  success: { line: success, fill: '#BFE8CF', ground: '#EAF8F0' },
  danger: { line: danger, fill: '#FFCBC6', ground: '#FFF0EE' },
}

/** Every icon and picture that the app names by path, by its folder. The build writes the files. */
export const icons: Record<string, Record<string, Icon | Picture | Emoji>> = {
  '/static/emoji': Object.fromEntries(Object.values(emoji).map(name => [name, { emoji: name }])),

  '/static/tabbar': {
    'home-inactive': { draw: 'house-simple', color: muted },
    'home-active': { draw: 'house-simple-fill', color: brand },
    'activity-inactive': { draw: 'compass', color: muted },
    'activity-active': { draw: 'compass-fill', color: brand },
    'medical-cross': { draw: 'first-aid-fill', color: white },
    'message-inactive': { draw: 'chat-circle-dots', color: muted },
    'message-active': { draw: 'chat-circle-dots-fill', color: brand },
    'profile-inactive': { draw: 'user', color: muted },
    'profile-active': { draw: 'user-fill', color: brand },
  },

  '/static/icons': {
    // Ways around
    'arrow-left': { draw: 'caret-left-bold', color: ink },
    'arrow-right': { draw: 'caret-right-bold', color: muted },
    'arrow-right-thin': { draw: 'caret-right', color: muted },
    'arrow-down': { draw: 'caret-down-bold', color: soft },
    'arrow-down-small': { draw: 'caret-down', color: muted },
    'chevron-down-muted': { draw: 'caret-down', color: muted },
    'chevron-left-muted': { draw: 'caret-left', color: muted },
    'vip-nav-back': { draw: 'caret-left-bold', color: ink },

    // Common actions
    search: { draw: 'magnifying-glass', color: muted },
    close: { draw: 'x-bold', color: soft },
    clear: { draw: 'x-circle-fill', color: faint },
    plus: { draw: 'plus-bold', color: ink },
    'add-breed-plus': { draw: 'plus-bold', color: brand },
    'minus-line': { draw: 'minus-bold', color: ink },
    edit: { draw: 'pencil-simple', color: muted },
    'edit-dark': { draw: 'pencil-simple', color: ink },
    delete: { draw: 'trash', color: danger },
    share: { draw: 'share-fat', color: soft },
    more: { draw: 'dots-three-bold', color: ink },
    refresh: { draw: 'arrow-clockwise', color: soft },
    zoom: { draw: 'magnifying-glass-plus', color: white },
    eye: { draw: 'eye', color: muted },
    'eye-closed': { draw: 'eye-closed', color: muted },
    image: { draw: 'image', color: soft },
    gallery: { draw: 'images', color: soft },
    camera: { draw: 'camera', color: soft },
    'camera-simple': { draw: 'camera', color: ink },
    cart: { draw: 'shopping-cart-simple', color: ink },

    // States
    check: { draw: 'check-bold', color: brand },
    warning: { draw: 'warning-fill', color: amber },
    error: { draw: 'warning-circle-fill', color: danger },
    'info-circle': { draw: 'info', color: muted },
    clock: { draw: 'clock', color: brand },
    'trend-up': { draw: 'trend-up-bold', color: brand },
    'trend-down': { draw: 'trend-down-bold', color: success },
    'trend-flat': { draw: 'minus-bold', color: muted },

    // Posts
    heart: { draw: 'heart', color: soft },
    'heart-filled': { draw: 'heart-fill', color: brand },
    'heart-broken': { draw: 'heart-break', color: soft },
    'heart-broken-filled': { draw: 'heart-break-fill', color: soft },
    comment: { draw: 'chat-circle', color: soft },

    // Pets
    'paw-accent': { draw: 'paw-print-fill', color: brand },
    'paw-filled': { draw: 'paw-print-fill', color: accent },
    'paw-outline': { draw: 'paw-print', color: accent },
    'pet-switch': { draw: 'paw-print-fill', color: brand },
    'gender-male': { draw: 'gender-male-bold', color: blue },
    'gender-male-white': { draw: 'gender-male-bold', color: white },
    'gender-female': { draw: 'gender-female-bold', color: pink },
    'gender-female-white': { draw: 'gender-female-bold', color: white },
    'gender-unknown': { draw: 'question-bold', color: muted },
    'gender-unknown-white': { draw: 'question-bold', color: white },

    // Places
    'address-location-gray': { draw: 'map-pin', color: muted },
    'map-pin-orange': { draw: 'map-pin-fill', color: brand },
    'nearby-friends-filter': { draw: 'sliders-horizontal', color: ink },
    'nearby-friends-note': { draw: 'chat-teardrop-text', color: muted },

    // Diary
    'diary-pet': { draw: 'paw-print-duotone', color: brand },
    'diary-topic': { draw: 'hash-bold', color: blue },
    'diary-poll': { draw: 'chart-bar-horizontal-duotone', color: purple },
    'diary-visibility': { draw: 'eye-duotone', color: success },
    'diary-export': { draw: 'export', color: ink },

    // Chat
    'chat-emoji': { draw: 'smiley', color: ink },
    'chat-keyboard': { draw: 'keyboard', color: ink },
    'chat-plus': { draw: 'plus-circle', color: ink },
    'chat-photo': { draw: 'image', color: ink },
    'chat-backspace': { draw: 'backspace', color: ink },
    'chat-more': { draw: 'dots-three-bold', color: ink },
    'chat-white': { draw: 'chat-circle-dots', color: white },
    'chat-expired': { draw: 'image-broken', color: muted },
    'im-heart-white': { draw: 'heart-fill', color: white },

    // Health and schedule
    'health-record-vaccine': { draw: 'syringe-duotone', color: amber },
    'health-record-checkup': { draw: 'stethoscope-duotone', color: '#0289C9' },
    'health-record-deworming': { draw: 'pill-duotone', color: success },
    'health-record-alert': { draw: 'warning-circle-fill', color: danger },
    'health-record-clock': { draw: 'clock-fill', color: amber },
    'health-record-reminder-active': { draw: 'bell-ringing-fill', color: '#1A8040' },
    'health-record-reminder-paused': { draw: 'bell-slash', color: muted },
    'health-record-reminder-completed': { draw: 'check-circle', color: muted },
    'schedule-bell-orange': { draw: 'bell-fill', color: brand },
    'schedule-bell-white': { draw: 'bell-fill', color: white },
    'schedule-check-white': { draw: 'check-bold', color: white },
    'schedule-chevron': { draw: 'caret-right', color: faint },
    'schedule-month-prev': { draw: 'caret-left-bold', color: soft },
    'schedule-month-next': { draw: 'caret-right-bold', color: soft },
    'schedule-user-gray': { draw: 'user', color: muted },

    // Service, orders and membership
    'service-icon': { draw: 'headset-duotone', color: brand },
    kefu: { draw: 'envelope-simple-duotone', color: blue },
    'list-checks-orange': { draw: 'list-checks', color: brand },
    'order-status-pending-payment': { draw: 'wallet-duotone', color: brand },
    'order-status-pending-delivery': { draw: 'package-duotone', color: amber },
    'order-status-shipped': { draw: 'truck-duotone', color: blue },
    'order-status-completed': { draw: 'check-circle-duotone', color: success },
    'order-status-cancelled': { draw: 'x-circle-duotone', color: muted },
    'vip-card-crown': { draw: 'crown-simple-fill', color: amber },
    'vip-check': { draw: 'check-circle-fill', color: brand },
    'vip-tip-info': { draw: 'info', color: muted },

    // Pictures
    'activity-error': { picture: 'bowl-food', corner: 'warning-fill', tone: 'calm' },
    'empty-community': { picture: 'images', corner: 'paw-print-fill' },
    'empty-coupon': { picture: 'ticket', corner: 'percent-bold' },
    'empty-favorites': { picture: 'heart', corner: 'bag-fill' },
    'empty-message': { picture: 'chat-teardrop-dots', corner: 'paw-print-fill' },
    'empty-orders': { picture: 'package', corner: 'paw-print-fill' },
    'empty-posts': { picture: 'notepad', corner: 'paw-print-fill' },
    'health-record-empty-checkup': { picture: 'stethoscope', corner: 'paw-print-fill', tone: 'blue' },
    'health-record-empty-deworming': { picture: 'pill', corner: 'shield-check-fill', tone: 'success' },
    'health-record-empty-paw': { picture: 'paw-print', corner: 'plus-bold' },
    'im-empty-state': { picture: 'chats-circle', corner: 'heart-fill' },
    'im-lock-state': { picture: 'lock-key', corner: 'paw-print-fill' },
    'nearby-friends-location': { picture: 'map-pin-area', corner: 'paw-print-fill' },
    'network-unavailable': { picture: 'cloud-slash', corner: 'wifi-slash-bold', tone: 'calm' },
    'no-pet': { picture: 'dog', corner: 'plus-bold' },
    'schedule-empty-calendar': { picture: 'calendar-dots', corner: 'paw-print-fill' },
    vaccination: { picture: 'syringe', corner: 'shield-check-fill' },
  },

  '/static/images': {
    'activity-1': { picture: 'confetti', corner: 'paw-print-fill' },
    'activity-2': { picture: 'cat', corner: 'graduation-cap-fill' },
    'activity-3': { picture: 'dog', corner: 'heart-fill' },
  },

  '/static/icons/activity': {
    'book-white': { draw: 'book-open-text-fill', color: white },
    'check-white': { draw: 'check-bold', color: white },
    'signin-calendar-white': { draw: 'calendar-check-fill', color: white },
  },

  '/static/icons/adoption': {
    'entry-back': { draw: 'caret-left-bold', color: ink },
    'entry-arrow-right-white': { draw: 'arrow-right-bold', color: white },
    'entry-adopt-white': { draw: 'hand-heart-fill', color: white },
    'entry-square-white': { draw: 'squares-four-fill', color: white },
    'entry-my-posts-white': { draw: 'paw-print-fill', color: white },
    'entry-inbox-white': { draw: 'tray-fill', color: white },
    'entry-intentions-white': { draw: 'paper-plane-tilt-fill', color: white },
    'square-action-publish': { draw: 'plus-circle-duotone', color: brand },
    'square-action-inbox': { draw: 'tray-duotone', color: brand },
    'square-action-posts': { draw: 'paw-print-duotone', color: brand },
    'square-action-intentions': { draw: 'paper-plane-tilt-duotone', color: brand },
    'square-search-ui': { draw: 'magnifying-glass', color: muted },
    'square-filter-ui': { draw: 'sliders-horizontal', color: ink },
    'square-city-pin': { draw: 'map-pin', color: muted },
    'square-distance-pin': { draw: 'map-pin-fill', color: brand },
    'square-pet-silhouette-cat': { draw: 'cat-fill', color: '#5A321E2E' },
    'square-pet-silhouette-dog': { draw: 'dog-fill', color: '#5A321E2E' },
    'detail-location': { draw: 'map-pin', color: muted },
    'detail-message': { draw: 'chat-circle-dots', color: brand },
    'detail-more': { draw: 'dots-three-bold', color: ink },
    'detail-share': { draw: 'share-fat', color: soft },
    'location-pin-muted': { draw: 'map-pin', color: muted },
    'publish-plus': { draw: 'plus', color: muted },
    'publish-upload': { draw: 'camera-plus-duotone', color: brand },
    'warning-circle': { draw: 'warning-circle', color: amber },
    'success-apply': { picture: 'paper-plane-tilt', corner: 'check-bold', tone: 'success' },
    'success-edit': { picture: 'note-pencil', corner: 'check-bold', tone: 'success' },
    'success-publish': { picture: 'confetti', corner: 'heart-fill' },
  },

  '/static/icons/agreement': {
    'arrow-right': { draw: 'arrow-right-bold', color: brand },
    check: { draw: 'check-bold', color: success },
    clock: { draw: 'clock', color: amber },
    close: { draw: 'x-bold', color: soft },
    download: { draw: 'download-simple', color: ink },
    error: { draw: 'warning-circle', color: danger },
    pencil: { draw: 'pencil-simple-line', color: brand },
    star: { draw: 'star-fill', color: amber },
  },

  '/static/icons/community-publish': {
    'add-photo-plus': { draw: 'plus', color: muted },
    'chevron-right': { draw: 'caret-right', color: muted },
    'community-destination': { draw: 'users-three-duotone', color: brand },
    'diary-destination': { draw: 'notebook-duotone', color: brand },
    'toolbar-emoji': { draw: 'smiley', color: ink },
    'toolbar-hashtag': { draw: 'hash', color: ink },
    'toolbar-pet': { draw: 'paw-print', color: ink },
    'toolbar-poll': { draw: 'chart-bar-horizontal', color: ink },
  },

  '/static/icons/community-search': {
    back: { draw: 'caret-left-bold', color: ink },
    'history-clear': { draw: 'trash', color: muted },
    'empty-search': { picture: 'paw-print', corner: 'magnifying-glass-bold' },
  },

  '/static/icons/expense': {
    overview: { draw: 'chart-pie-slice', color: muted },
    'overview-active': { draw: 'chart-pie-slice-fill', color: brand },
    bills: { draw: 'receipt', color: muted },
    'bills-active': { draw: 'receipt-fill', color: brand },
    food: { draw: 'bowl-food-duotone', color: '#FF8A3D' },
    medical: { draw: 'first-aid-kit-duotone', color: '#FF5A5F' },
    daily: { draw: 'broom-duotone', color: '#34C759' },
    gear: { draw: 'bone-duotone', color: '#5B8DEF' },
    service: { draw: 'scissors-duotone', color: purple },
    other: { draw: 'dots-three-circle-duotone', color: '#8E8E93' },
    note: { draw: 'note-pencil', color: muted },
    calendar: { draw: 'calendar-blank', color: soft },
  },

  '/static/icons/food-brand': {
    'detail-back-white': { draw: 'caret-left-bold', color: white },
    'star-active': { draw: 'star-fill', color: amber },
    'star-muted': { draw: 'star-fill', color: '#E3DEDA' },
    'star-sheet-muted': { draw: 'star', color: faint },
    'rating-star-outline-accent': { draw: 'star', color: amber },
  },

  '/static/icons/food-list': {
    'back-dark': { draw: 'caret-left-bold', color: ink },
    'clear-white': { draw: 'x-bold', color: white },
    'empty-food-search': { picture: 'bowl-food', corner: 'magnifying-glass-bold' },
  },

  '/static/icons/home-redesign': {
    'header-avatar': { draw: 'user-circle-fill', color: accent },
    'home-header-search': { draw: 'magnifying-glass-bold', color: ink },
    'camera-white': { draw: 'camera-fill', color: white },
    'paw-white': { draw: 'paw-print-fill', color: white },
  },

  '/static/icons/pay': {
    alipay: { draw: 'currency-cny-bold', color: '#1677FF' },
    wxpay: { draw: 'wechat-logo-fill', color: '#07A35A' },
  },

  '/static/icons/quick-actions': {
    'arrow-right': { draw: 'caret-right', color: muted },
    'row-arrow-brand': { draw: 'caret-right-bold', color: brand },
    check: { draw: 'check-circle-fill', color: brand },
    info: { draw: 'info', color: brand },
    warning: { draw: 'warning-fill', color: amber },
    restore: { draw: 'arrow-counter-clockwise', color: soft },
    settings: { draw: 'gear-six', color: soft },
    daily: { draw: 'pencil-line-duotone', color: brand },
    health: { draw: 'heartbeat-duotone', color: '#FF5A5F' },
    weight: { draw: 'scales-duotone', color: blue },
    diet: { draw: 'bowl-food-duotone', color: '#FF8A3D' },
    reminder: { draw: 'bell-ringing-duotone', color: success },
    bill: { draw: 'receipt-duotone', color: purple },
    'meal-plan': { draw: 'cooking-pot-duotone', color: pink },
    knowledge: { draw: 'book-open-text-duotone', color: '#0289C9' },
    album: { draw: 'images-duotone', color: amber },
    mall: { draw: 'storefront-duotone', color: brand },
    adoption: { draw: 'hand-heart-duotone', color: pink },
    'empty-state': { picture: 'squares-four', corner: 'lightning-fill' },
  },

  '/static/icons/user-center': {
    'chevron-right-accent': { draw: 'caret-right-bold', color: brand },
    'chevron-right-muted': { draw: 'caret-right', color: muted },
    paw: { draw: 'paw-print-fill', color: white },
    diary: { draw: 'notebook-fill', color: white },
    bag: { draw: 'bag-fill', color: white },
    location: { draw: 'map-pin-fill', color: white },
    document: { draw: 'file-text-fill', color: white },
    grid: { draw: 'squares-four-fill', color: white },
    headset: { draw: 'headset-fill', color: white },
    feedback: { draw: 'chat-centered-text-fill', color: white },
    coupon: { draw: 'ticket-fill', color: white },
  },

  '/static/icons/user-home': {
    settings: { draw: 'gear-six', color: ink },
  },

  '/static/icons/verification': {
    'arrow-right-gray': { draw: 'caret-right', color: muted },
    'check-white': { draw: 'check-bold', color: white },
    'close-white': { draw: 'x-bold', color: white },
    'doc-orange': { draw: 'file-text-duotone', color: brand },
    'shield-orange': { draw: 'shield-check-duotone', color: brand },
    'user-orange': { draw: 'user-focus-duotone', color: brand },
    'user-blue': { draw: 'user-duotone', color: blue },
    'upload-gray': { draw: 'camera-plus', color: muted },
    'status-success': { picture: 'identification-card', corner: 'check-bold', tone: 'success' },
    'status-fail': { picture: 'identification-card', corner: 'x-bold', tone: 'danger' },
  },
}

/** Pictures that have to be PNG, for shares and avatars. `node assets/draw-png.js` draws them into `assets/png`. */
export const pngs: Record<string, string> = {
  '/static/logo.png': 'logo',
  '/static/icons/default-avatar.png': 'avatar',
  '/static/images/default-avatar.png': 'avatar',
  '/static/images/default-pet.png': 'pet',
  '/static/icons/placeholder.png': 'placeholder',
  '/static/images/placeholder.png': 'placeholder',
  '/static/icons/empty-detail.png': 'empty-detail',
  '/static/icons/empty-reviews.png': 'empty-reviews',
  '/static/images/service-qr.png': 'service-qr',
}
