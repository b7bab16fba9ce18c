import { showAppModal } from '@/utils/device/feedback'
import { openCustomerServiceChat } from '@/utils/chat/customer-service'
import { openDocPage } from '@/utils/page/navigation'

const help = (title: string, content: string) => () => showAppModal({ title, content, showCancel: false, confirmText: '知道了' })

export const contactCustomerService = () => openCustomerServiceChat()

export const privacyPolicy = { link: '《隐私政策》', open: () => openDocPage('privacy', '隐私政策') }
export const customerService = { link: '联系客服', open: contactCustomerService }
export const uploadHelp = {
  link: '《证件上传帮助》',
  open: help('证件上传帮助', '请拍摄清晰完整的身份证照片，确保边缘完整、无遮挡、无反光。若仍无法识别，可尝试重新拍摄或联系客服获取帮助。'),
}
export const livenessHelp = {
  link: '《认证帮助》',
  open: help('认证帮助', '人脸活体认证未通过时，请优先检查光线、遮挡和面部正对镜头情况。多次未通过可联系客服申请人工协助。'),
}
