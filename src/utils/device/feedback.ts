import { failure, log, phone, topPage, type OpenPage, type PhoneAnswer } from '@/phone'

type FeedbackKind = 'success' | 'error' | 'warning' | 'info' | 'plain'

export interface ToastOptions {
  title?: string
  icon?: string
  image?: string
  /** How long it shows, in ms. */
  duration?: number
  type?: string
  kind?: string
  status?: string
}

export interface ModalOptions {
  title?: string
  content?: string
  confirmText?: string
  cancelText?: string
  showCancel?: boolean
  confirmColor?: string
  cancelColor?: string
  danger?: boolean
  dismissable?: boolean
  maskClosable?: boolean
  editable?: boolean
  value?: string
  inputValue?: string
  placeholderText?: string
  hint?: string
  required?: boolean
  requiredMessage?: string
  /** What is wrong with the entered text; empty when nothing is. */
  validate?(text: string): string | undefined
  confirmDisabled?: boolean
  /** Runs at the moment of confirming, before the dialog has closed. */
  onConfirmImmediate?(): void
}

export interface LoadingOptions {
  title?: string
  /** Keeps taps from the page. */
  mask?: boolean
  timeoutMs?: number | false
  duration?: number
  autoClose?: boolean
}

export interface ActionSheetOptions {
  itemList: string[]
  title?: string
  message?: string
  content?: string
  itemColor?: string
  dangerIndexes?: (number | string)[]
  cancelText?: string
}

export interface ModalResult {
  confirm: boolean
  cancel: boolean
  /** The entered text of a confirmed dialog with a field. */
  content?: string
  errMsg: string
}

export interface ActionSheetResult {
  tapIndex: number
  errMsg: string
}

export type NormalToast = ReturnType<typeof normalizeToastOptions>
export type NormalModal = ReturnType<typeof normalizeModalOptions>
export type NormalLoading = ReturnType<typeof normalizeLoadingOptions>
export type NormalActionSheet = ReturnType<typeof normalizeActionSheetOptions>

interface Settle {
  /** Nothing as the answer means that the phone's own dialog has to do it. */
  resolve(answer?: unknown): void
  reject(error?: unknown): void
}

export type FeedbackRequest = Settle &
  (
    | { type: 'toast'; options: NormalToast }
    | { type: 'modal'; options: NormalModal }
    | { type: 'loading'; options: NormalLoading }
    | { type: 'hideLoading'; options: object }
    | { type: 'actionSheet'; options: NormalActionSheet }
  )
type Asked = FeedbackRequest extends infer Request ? (Request extends FeedbackRequest ? Omit<Request, keyof Settle> : never) : never

/** What draws the dialogs of one page. */
export interface FeedbackHost {
  /** False refuses the request. */
  push(request: FeedbackRequest): boolean
  forceHideLoading(reason: string): void
  /** The page whose dialogs it draws: two open pages can have the same route. */
  page: OpenPage
}

const HOST_WAIT = 1200
const TOAST_DURATION = 2400
const LOADING_TIMEOUT = 20_000

const FEEDBACK_KINDS = new Set<string>(['success', 'error', 'warning', 'info', 'plain'])
const FEEDBACK_KIND_ALIASES: Record<string, string> = {
  fail: 'error',
  danger: 'error',
  warn: 'warning',
  notice: 'info',
  none: 'plain',
  default: 'plain',
}

export const DANGER_WORDS_PATTERN = /删除|移除|注销|退出|拉黑|拒绝|清空|取消资格|撤销/
const ERROR_WORDS_PATTERN = /失败|错误|异常|未获取|不可用|超时|重试|失效|过期/
const HINT_WORDS_PATTERN =
  /请先|请选择|请填写|请输入|请添加|请开启|请前往|请使用|请上传|请完成|请在|请重新|写点什么|最多|至少|不能|无法|缺少|缺失|无效|未找到|不存在|不正确|需为|不支持|未配置|当前|暂不|暂无|超过|不可|必须/
const SUCCESS_WORDS_PATTERN =
  /成功|已保存|已更新|已刷新|已复制|已提交|已发送|已发布|已删除|已通过|已接受|已拒绝|已开启|已关闭|已完成|已注销|已带入|已取消关注|已取消拉黑|已拉黑|已添加|已通知|已发起/
const DANGER_COLORS = new Set(['#ff383c', '#dd524d'])

export function normalizeFeedbackKind(word: unknown): FeedbackKind | '' {
  const plain = String(word ?? '')
    .trim()
    .toLowerCase()
  const kind = FEEDBACK_KIND_ALIASES[plain] ?? plain
  return FEEDBACK_KINDS.has(kind) ? (kind as FeedbackKind) : ''
}

const asRecord = <Options extends object>(options: Options | string | undefined): Options =>
  (typeof options === 'string' ? { title: options } : typeof options === 'object' && options ? options : {}) as Options

const positive = (value: unknown): value is number => typeof value === 'number' && Number.isFinite(value) && value > 0

function kindByWords(title: string): FeedbackKind {
  if (ERROR_WORDS_PATTERN.test(title)) return 'error'
  if (HINT_WORDS_PATTERN.test(title)) return 'warning'
  return SUCCESS_WORDS_PATTERN.test(title) ? 'success' : 'info'
}

export function normalizeToastOptions(given: ToastOptions | string) {
  const options = asRecord(given)
  const title = options.title || ''
  const icon = options.icon || 'success'
  const explicit = normalizeFeedbackKind(options.type) || normalizeFeedbackKind(options.kind) || normalizeFeedbackKind(options.status)
  const iconKind = normalizeFeedbackKind(icon)
  const kind = explicit || (iconKind !== 'plain' && iconKind) || kindByWords(title)
  return {
    ...options,
    title,
    icon,
    image: options.image || '',
    duration: positive(options.duration) ? options.duration : TOAST_DURATION,
    type: kind,
    kind,
    showIcon: !options.image && kind !== 'plain' && (explicit !== '' || icon !== 'none' || kind === 'success' || kind === 'error'),
    showImage: Boolean(options.image),
  }
}

export function normalizeModalOptions(given: ModalOptions | string) {
  const options = asRecord(given)
  const { title = '', content = '' } = options
  const confirmText = options.confirmText || '确定'
  return {
    ...options,
    title,
    content,
    confirmText,
    cancelText: options.cancelText || '取消',
    showCancel: options.showCancel !== false,
    editable: options.editable === true,
    placeholderText: options.placeholderText || '',
    dismissable: options.dismissable !== false && options.maskClosable !== false,
    danger:
      options.danger === true ||
      DANGER_COLORS.has((options.confirmColor ?? '').toLowerCase()) ||
      DANGER_WORDS_PATTERN.test(title + content + confirmText),
  }
}

export function normalizeLoadingOptions(given: LoadingOptions | string) {
  const options = asRecord(given)
  const { timeoutMs, autoClose } = options
  const never = autoClose === false || timeoutMs === false || (typeof timeoutMs === 'number' && timeoutMs <= 0)
  const wanted = timeoutMs ?? options.duration
  return {
    ...options,
    title: options.title || '请稍候...',
    mask: options.mask === true,
    timeoutMs: never ? 0 : positive(wanted) ? wanted : LOADING_TIMEOUT,
  }
}

export function normalizeActionSheetOptions(given: ActionSheetOptions) {
  const options = asRecord(given)
  return {
    ...options,
    itemList: Array.isArray(options.itemList) ? options.itemList : [],
    title: options.title || '',
    message: options.message || options.content || '',
    itemColor: options.itemColor || '',
    dangerIndexes: (options.dangerIndexes ?? []).map(Number).filter(Number.isInteger),
  }
}

/** Oldest first; the host of the page on top answers. */
let feedbackHosts: FeedbackHost[] = []
let pendingFeedbackRequests: { request: FeedbackRequest; timer: ReturnType<typeof setTimeout> }[] = []

export function registerFeedbackHost(host: FeedbackHost) {
  feedbackHosts = [...feedbackHosts.filter(known => known !== host), host]
  const chosen = resolveFeedbackHost()
  if (!chosen) return
  const waiting = pendingFeedbackRequests
  pendingFeedbackRequests = []
  for (const { request, timer } of waiting) {
    clearTimeout(timer)
    pushToFeedbackHost(chosen, request)
  }
}

export function removeFeedbackHost(host: FeedbackHost) {
  feedbackHosts = feedbackHosts.filter(known => known !== host)
}

/** The host of the page that the user looks at. Another page's host would draw where nobody sees or answers it. */
export function resolveFeedbackHost(): FeedbackHost | undefined {
  const top = topPage()
  return top ? feedbackHosts.findLast(({ page }) => page === top) : feedbackHosts.at(-1)
}

function pushToFeedbackHost(host: FeedbackHost, request: FeedbackRequest) {
  try {
    if (!host.push(request)) request.resolve()
  } catch (error) {
    log.warn('app feedback host failed', error)
    request.resolve()
  }
}

/** Resolves to the host's answer, or to nothing when no host took the request. */
function requestFeedback(asked: Asked): Promise<unknown> {
  return new Promise((resolve, reject) => {
    const request: FeedbackRequest = { ...asked, resolve, reject }
    const host = resolveFeedbackHost()
    if (host) return pushToFeedbackHost(host, request)
    const timer = setTimeout(() => {
      pendingFeedbackRequests = pendingFeedbackRequests.filter(waiting => waiting.request !== request)
      resolve(undefined)
    }, HOST_WAIT)
    pendingFeedbackRequests.push({ request, timer })
  })
}

/** Most callers don't wait for a dialog's answer, so its promise is already marked as handled. */
function answerOf<Answer>(asked: Asked, native: () => Promise<Answer>, failed?: string): Promise<Answer> {
  const answer = requestFeedback(asked)
    .then(given => (given === undefined ? native() : (given as Answer)))
    .catch((error: unknown) => {
      throw error ?? (failed && failure(failed))
    })
  answer.catch(() => {})
  return answer
}

export const showAppToast = (options: ToastOptions | string): Promise<PhoneAnswer> =>
  answerOf({ type: 'toast', options: normalizeToastOptions(options) }, () => phone.dialogs.toast(asRecord(options)), 'showToast:fail')

export const showAppModal = (options: ModalOptions | string): Promise<ModalResult> =>
  answerOf({ type: 'modal', options: normalizeModalOptions(options) }, () => phone.dialogs.modal(asRecord(options)))

export const showAppLoading = (options: LoadingOptions | string = {}): Promise<PhoneAnswer> =>
  answerOf(
    { type: 'loading', options: normalizeLoadingOptions(options) },
    () => phone.dialogs.showLoading(asRecord(options)),
    'showLoading:fail',
  )

export const hideAppLoading = (): Promise<PhoneAnswer> =>
  answerOf({ type: 'hideLoading', options: {} }, () => phone.dialogs.hideLoading(), 'hideLoading:fail')

/** Rejects with "showActionSheet:fail cancel" when the user chose nothing. */
export const showAppActionSheet = (options: ActionSheetOptions): Promise<ActionSheetResult> =>
  answerOf(
    { type: 'actionSheet', options: normalizeActionSheetOptions(options) },
    () => phone.dialogs.actionSheet(options),
    'showActionSheet:fail cancel',
  )

/** A menu: does what the user chooses, if anything. */
export async function offerActions(actions: [text: string, run: () => unknown][], options: Omit<ActionSheetOptions, 'itemList'> = {}) {
  const chosen = await showAppActionSheet({ ...options, itemList: actions.map(([text]) => text) }).catch(() => undefined)
  await actions[chosen?.tapIndex ?? -1]?.[1]()
}

/** Closes the loading overlay of a page that goes out of sight. */
export function forceHideLoadingForPage(page: OpenPage, reason = 'page-hide') {
  for (const host of feedbackHosts) if (host.page === page) host.forceHideLoading(reason)
  phone.dialogs.hideLoading().catch((error: unknown) => log.warn('native hideLoading fallback failed', error))
}
