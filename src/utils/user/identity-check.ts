import { fieldsOf } from '@/utils/record'

/** What the page of the identity check posts when it is done with its user. */
export function isIdentityCheckOver(data: unknown): boolean {
  const { action, from } = fieldsOf([data].flat()[0])
  return action === 'goBack' && from === 'aliyun-cert'
}
