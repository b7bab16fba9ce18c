import type { ReplyGate } from '@/phone'
import { trimmed } from '@/utils/text'

const KEYS = ['reply_gate_active', 'reply_gate_scene', 'reply_gate_owner_uid', 'reply_gate_post_id', 'reply_gate_set_at'] as const

/** An answer without any word on the gate leaves it as it was. */
export function applyReplyGateSnapshot(conversation: ReplyGate, snapshot: Partial<ReplyGate> | undefined) {
  if (!snapshot || !KEYS.some(key => key in snapshot)) return
  const postId = Number(snapshot.reply_gate_post_id)
  Object.assign(conversation, {
    reply_gate_active: Boolean(snapshot.reply_gate_active),
    reply_gate_scene: snapshot.reply_gate_scene || '',
    reply_gate_owner_uid: trimmed(snapshot.reply_gate_owner_uid),
    reply_gate_post_id: Number.isSafeInteger(postId) && postId > 0 ? postId : null,
    reply_gate_set_at: snapshot.reply_gate_set_at || null,
  } satisfies ReplyGate)
}
