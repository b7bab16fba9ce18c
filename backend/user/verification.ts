import { createHash, randomUUID } from 'node:crypto'

import type { OcrAnswer } from '../../src/pages/verification/card-photos'
import type { RecordAnswer, VerificationRecord } from '../../src/pages/verification/record'
import { area, bodyOf, caller, ok, refuse, signedIn } from '../http'
import { textOf } from '../input'
import { MINUTE } from '../times'
import type { User } from './users'

const CHECK_LIFE = 30 * MINUTE
const [PENDING, VERIFIED, REJECTED] = [0, 1, 2]
const NAMES = ['陈晓禾', '林一诺', '周航', '李沐', '吴桐', '沈知夏']

interface Photo {
  user: User
  side: string
  digest: string
}
interface Check {
  user: User
  startedAt: number
  passed?: boolean
}

/** Photos of cards are never kept: what was read from them is. */
const photos = new Map<string, Photo>()
const records = new Map<User, VerificationRecord>()
const checks = new Map<string, Check>()

const time = () => new Date().toISOString()
const nameOf = (user: User) => NAMES[user.id % NAMES.length]!

/** A check that the user has left too long ago can't go on; they begin anew. */
function recordOf(user: User): VerificationRecord | undefined {
  if (user.verified) {
    return records.get(user) ?? { status: VERIFIED, real_name_masked: `${nameOf(user)[0]}**`, update_time: '2026-01-15T09:30:00+08:00' }
  }
  const record = records.get(user)
  const overdue = record?.status === PENDING && !runningCheck(record.certify_id)
  return overdue ? { ...record, certify_id: undefined, certify_url: undefined } : record
}

export function runningCheck(id = ''): Check | undefined {
  const check = checks.get(id)
  return check && Date.now() - check.startedAt < CHECK_LIFE ? check : undefined
}

export const verification = area().use('/verification', signedIn).use('/verification/*', signedIn)

verification.get('/verification', call => ok<RecordAnswer>(call, { verification: recordOf(caller(call)) }))

verification.post('/verification/ocr/upload', async call => {
  const form = await call.req.formData().catch(() => null)
  const [file, side] = [form?.get('file'), form?.get('side')]
  if (!(file instanceof Blob) || !file.type.startsWith('image/')) return refuse(400, 'INVALID_PICTURE', '请选择图片')
  if (side !== 'front' && side !== 'back') return refuse(400, 'INVALID_SIDE', '请选择证件的正面或背面')
  const id = randomUUID()
  const digest = createHash('sha256')
    .update(Buffer.from(await file.arrayBuffer()))
    .digest('hex')
  photos.set(id, { user: caller(call), side, digest })
  return ok<{ temp_id: string }>(call, { temp_id: id })
})

/** Takes a photo that this user has sent for this side; each serves once. */
function takePhoto(id: unknown, side: string, user: User): Photo {
  const photo = photos.get(String(id))
  if (!photo || photo.side !== side || photo.user !== user) return refuse(400, 'NO_PHOTO', '照片已失效，请重新上传', { failed_side: side })
  photos.delete(String(id))
  return photo
}

verification.post('/verification/ocr', async call => {
  const user = caller(call)
  if (user.verified) refuse(400, 'ALREADY_VERIFIED', '你已完成实名认证')
  const { front_temp_id, back_temp_id } = await bodyOf(call)
  const front = takePhoto(front_temp_id, 'front', user)
  const back = takePhoto(back_temp_id, 'back', user)
  if (front.digest === back.digest) refuse(400, 'SAME_SIDE', '两张照片是证件的同一面', { failed_side: 'back' })
  const record: VerificationRecord = {
    status: PENDING,
    real_name: nameOf(user),
    gender: '女',
    nation: '汉',
    birth: '1996-08-16',
    address: '上海市徐汇区',
    valid_period: '2018.03.01-2038.03.01',
    create_time: time(),
  }
  records.set(user, record)
  return ok<OcrAnswer>(call, { verification: record, detected_id_number: '310104199608160000' })
})

verification.post('/verification/bridge-ticket', async call => {
  const user = caller(call)
  textOf((await bodyOf(call)).id_number, { name: '身份证号码', min: 15, max: 18 })
  const record = records.get(user) ?? refuse(400, 'NO_CARD', '请先上传身份证')
  const id = randomUUID()
  checks.set(id, { user, startedAt: Date.now() })
  records.set(user, { ...record, certify_id: id, certify_url: `https://www.pawlyra.example/verify/h5?ticket=${id}` })
  return ok<{ ticket: string }>(call, { ticket: id })
})

verification.post('/verification/complete', async call => {
  const user = caller(call)
  const check = runningCheck(String((await bodyOf(call)).certify_id))
  if (check?.user !== user) return refuse(404, 'NO_CHECK', '认证已过期，请重新发起')
  // Another phone may have passed a check of its own.
  if (check.passed !== undefined && !user.verified) {
    user.verified = check.passed
    const reject_reason = check.passed ? undefined : '环境光线不足；面部有遮挡'
    records.set(user, { ...records.get(user), status: check.passed ? VERIFIED : REJECTED, reject_reason, update_time: time() })
  }
  return ok<RecordAnswer>(call, { verification: recordOf(user) })
})
