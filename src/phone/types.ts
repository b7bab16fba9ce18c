import type { ChatClient } from './chat/types'

/** What a phone offers to the app. What a runtime may lack is optional: `phone.share?.(…)`. */
export interface Phone {
  storage: PhoneStorage
  /** Where the app itself was loaded from; in a local run the backend answers there too. */
  origin: string
  request(options: RequestOptions): Promise<HttpAnswer>
  upload(options: UploadOptions): Promise<HttpAnswer<string>>
  download(options: { url: string }): Promise<{ statusCode: number; tempFilePath: string }>
  /** The bytes of a file that a picker or a download named. */
  readFile(path: string): Promise<ArrayBuffer>
  network: { type(): Promise<string>; onChange(listener: (type: string) => void): () => void }
  device: DeviceFacts
  dialogs: NativeDialogs
  images: Images
  pickers: Pickers
  clipboard?: { write(text: string): Promise<void> }
  /** The system's share sheet; rejects also when the user closes it. */
  share?(options: { text: string; href?: string; title?: string }): Promise<void>
  keyboard: {
    hide(): void
    onHeight(listener: (height: number) => void): () => void
    /** How much of the page it covers: less than its height where an iPhone has moved the page up. */
    onCovered(listener: (height: number) => void): () => void
  }
  lifecycle: AppLifecycle
  chat: ChatClient
  /** Where the embedded view finds a web page, and back; the same address except in a local run. */
  webPages: {
    address(url: string): string
    origin(origin: string): string
    /** Rejects when nobody answers at that address. An embedded view doesn't tell. */
    reach(url: string): Promise<void>
  }
  runtime?: AppRuntime
  smartHttp?: SmartHttp
  secureStorage?: SecureStorage
  permissions?: Permissions
  miniProgram?: MiniProgram
  payment?: Payment
  location?: Location
}

/** How operations of the phone answer, and how every one fails. The words of `errMsg` are contracts. */
export interface PhoneAnswer {
  errMsg: string
}
export type PhoneFailure = PhoneAnswer

export interface PhoneStorage {
  /** The value as it was stored, or undefined. */
  get(key: string): unknown
  set(key: string, value: unknown): void
  remove(key: string): void
}

export type HttpMethod = 'GET' | 'POST' | 'PUT' | 'PATCH' | 'DELETE'

export interface RequestOptions {
  url: string
  method?: HttpMethod
  /** Query values for GET, a JSON body otherwise. */
  data?: object
  header?: Record<string, string>
  timeout?: number
}

/** Any HTTP status is an answer; only a transport that got none rejects. */
export interface HttpAnswer<Data = unknown> {
  statusCode: number
  data: Data
}

export interface UploadOptions {
  url: string
  filePath: string
  /** The form field that carries the file; it comes last. */
  name: string
  formData?: Record<string, string>
  header?: Record<string, string>
  onProgress?(percent: number): void
}

/** Each fact may be missing, and each question may throw. */
export interface DeviceFacts {
  system(): SystemInfo
  window?(): WindowInfo
  device?(): DeviceInfo
  app?(): { appVersion?: string; versionName?: string }
  account?(): { version?: string }
  orientation?(): string
}

export interface SystemInfo extends Partial<WindowInfo>, DeviceInfo {
  frameworkPlatform?: string
  osName?: string
  osVersion?: string
  appVersion?: string
  hostVersion?: string
  packageVersion?: string
  appId?: string
  locationEnabled?: boolean
}

export interface DeviceInfo {
  deviceId?: string
  brand?: string
  model?: string
  system?: string
  platform?: string
  deviceOrientation?: string
}

export interface WindowInfo {
  statusBarHeight: number
  screenWidth: number
  screenHeight: number
  windowWidth: number
  windowHeight: number
  safeArea: { top: number; bottom: number; left: number; right: number; width: number; height: number }
}

/** The phone's own dialogs, for when the app's are not there. */
export interface NativeDialogs {
  toast(options: { title?: string; icon?: string; image?: string; duration?: number }): Promise<PhoneAnswer>
  modal(options: NativeModalOptions): Promise<NativeModalAnswer>
  showLoading(options: { title?: string; mask?: boolean }): Promise<PhoneAnswer>
  hideLoading(): Promise<PhoneAnswer>
  actionSheet(options: { itemList: string[]; itemColor?: string; title?: string }): Promise<{ tapIndex: number; errMsg: string }>
}

export interface NativeModalOptions {
  title?: string
  content?: string
  showCancel?: boolean
  confirmText?: string
  cancelText?: string
  confirmColor?: string
  editable?: boolean
  placeholderText?: string
}

export interface NativeModalAnswer {
  confirm: boolean
  cancel: boolean
  content?: string
  errMsg: string
}

export interface ImageChoice {
  count: number
  sizeType?: string[]
  /** Of a compressed photo, in pixels, for one that is never shown large. */
  longestSide?: number
  sourceType: ('album' | 'camera')[]
  /** The user is done, and the photos are made ready. */
  onChosen?(): void
}

export interface Images {
  /** Photos that the phone can't read are counted and left out. */
  choose(options: ImageChoice): Promise<{ tempFilePaths: string[]; unreadable?: number }>
  /** Lets go of all photos that were chosen so far. */
  forget(): void
  /** `current` is an index or one of the addresses. */
  preview(options: { urls: string[]; current?: number | string }): Promise<void>
  saveToAlbum(options: { filePath: string }): Promise<void>
}

/** The phone's own wheels; each answers nothing when the user steps back. */
export interface Pickers {
  /** A day as "YYYY-MM-DD", from `start` to `end`; opens on today without a value. */
  date(options?: { title?: string; value?: string; start?: string; end?: string }): Promise<string | undefined>
  /** A time as "HH:MM". */
  time(options?: { title?: string; value?: string }): Promise<string | undefined>
  /** The place of the chosen text in the list. */
  choice(options: { title?: string; items: string[]; index?: number }): Promise<number | undefined>
}

export interface LaunchOptions {
  path?: string
  query?: Record<string, string>
  scene?: string | number
  url?: string
  href?: string
  link?: string
  appLink?: string
  appScheme?: string
}

export interface AppLifecycle {
  /** What the app was started with, and what it last came to the front with. */
  launchOptions?(): LaunchOptions
  enterOptions?(): LaunchOptions
  onShow(listener: (options: LaunchOptions) => void): void
  onHide(listener: () => void): void
  onError(listener: (error: unknown) => void): void
  onUnhandledRejection(listener: (record: { reason: unknown }) => void): void
}

/** What a phone asks by itself before it opens the app for the first time. */
export interface PrivacyPrompt {
  version: string
  /** Each is asked after the one before it was refused; whoever refuses the last one leaves the app. */
  questions: PrivacyQuestion[]
}

export interface PrivacyQuestion {
  title: string
  /** One paragraph each; a link opens in the system's browser. */
  message: (string | { text: string; href: string })[][]
  note?: string
  accept: string
  refuse: string
}

/** What only an installed app can do. */
export interface AppRuntime {
  ready(): Promise<void>
  version(): string
  deviceId(): string
  /** The text that a link or a scheme started the app with. */
  launchArguments(): string
  onReopen(listener: () => void): void
  installPackage(path: string): Promise<void>
  restart?(): void
  /** Rejects when nothing can open it; an answer may stay out when it opened. */
  openUrl(url: string, options?: { app?: string }): Promise<void>
  setBadge(count: number): void
  pushClientId(): Promise<string>
  /** The listener decides for each local notification whether it is shown. */
  filterNotifications?(accept: (notification: { payload?: unknown }) => boolean): void
}

export interface SmartHttp {
  request(options: RequestOptions): Promise<HttpAnswer>
}

/** Keeps texts under the system's own key; `missing` stands for an entry that isn't there. */
export interface SecureStorage {
  setItem(key: string, value: string): Promise<void>
  getItem(key: string): Promise<string>
  removeItem(key: string): Promise<void>
  setRefreshToken(token: string): Promise<void>
  getRefreshToken(): Promise<string>
  removeRefreshToken(): Promise<void>
}

export interface PermissionAnswer {
  allGranted: boolean
  grantedList: string[]
  deniedList: string[]
  deniedDontAskAgainList: string[]
  doNotAskAgain: boolean
  states: Record<string, string> | Map<string, string>
}

export interface Permissions {
  check(names: string[]): PermissionAnswer
  request(names: string[]): Promise<PermissionAnswer>
  openSettings(names?: string[]): void
}

export interface MiniProgram {
  loginCode(): Promise<string>
  /** Shares the page on top, as its share hook describes it; `button` is what a share button of the page knows. */
  sharePage(button?: Record<string, unknown>): Promise<void>
}

export type PaymentProvider = 'wxpay' | 'alipay' | 'appleiap'

export interface Payment {
  providers(): Promise<PaymentProvider[]>
  /** Installed apps only; `serviceReady` false: the provider's app is missing. */
  channels?(): Promise<{ id: PaymentProvider; serviceReady?: boolean; requestProducts?(ids: string[]): Promise<void> }[]>
  /** Rejects with "cancel" in `errMsg` when the user stepped back. */
  pay(options: { provider: PaymentProvider; orderInfo?: unknown } & Record<string, unknown>): Promise<Record<string, unknown>>
}

export interface Position {
  latitude: number
  longitude: number
  name?: string
  addressName?: string
  address?: { poiName?: string; street?: string; district?: string; city?: string }
}

export interface Location {
  position(options: { type?: 'gcj02' | 'wgs84' }): Promise<Position>
  enabled?(): boolean
  permission?(): string
}
