import type { FeatureItem } from '@/utils/page/navigation'
import { fieldsOf, fromJson, type Fields } from '@/utils/record'
import { firstText } from '@/utils/text'

/** A shortcut of the quick sheet. The backend lets each user choose them. */
export interface QuickAction extends FeatureItem {
  id: string | number
  title: string
  icon: string
  /** Stands for the icon where there is none. */
  letter: string
  icon_background: string
  badge_text: string
  badge_background: string
  badge_color: string
  /** The badge has done its work once the user has tapped the action. */
  badge_once: boolean
  /** "web", "tab", "page", "mini" or "action". */
  action_type: string
  action_value: string
  webview_auth_enabled: boolean
  is_full_width: boolean
  order: number
  requires_login: boolean
  attach_pet_id: boolean
  /** It opens as an entry of the feature hub, whatever its own target is. */
  is_feature: boolean
}

export const QUICK_ACTION_ICON_BACKGROUND = '#f9f9fb'
export const QUICK_ACTION_BADGE_BACKGROUND = '#ffebe8'
export const QUICK_ACTION_BADGE_COLOR = '#ff4d4f'

const isOn = (value: unknown) => value === true || value === 1 || value === '1'

/** The backend names most fields in an older and a newer way. */
export function normalizeQuickAction(raw: Fields): QuickAction {
  const metadata = fieldsOf(fromJson(raw.metadata))
  const title = firstText(raw.title, raw.name, raw.text, '快捷功能')
  const badgeOnce = raw.badge_once ?? metadata.quick_action_badge_once
  const featureId = Number(raw.feature_item_id || raw.featureItemId) || undefined
  const value = firstText(raw.action_value, raw.target_value, raw.target, raw.handler)
  return {
    id: firstText(raw.id, raw.key, raw.action_value, raw.title, raw.name),
    name: firstText(raw.name),
    title,
    icon: firstText(raw.icon, raw.iconPath),
    letter: [...firstText(raw.iconText, title)][0] ?? '',
    icon_background: firstText(raw.icon_background, metadata.icon_background, QUICK_ACTION_ICON_BACKGROUND),
    badge_text: firstText(raw.badge_text, metadata.badge_text),
    badge_background: firstText(raw.badge_background, metadata.badge_background, QUICK_ACTION_BADGE_BACKGROUND),
    badge_color: firstText(raw.badge_color, metadata.badge_color, QUICK_ACTION_BADGE_COLOR),
    badge_once: isOn(badgeOnce) || badgeOnce === 'true',
    action_type: firstText(raw.action_type, raw.type, raw.handler ? 'action' : 'page').toLowerCase(),
    action_value: value,
    webview_auth_enabled: isOn(raw.webview_auth_enabled),
    is_full_width: isOn(raw.is_full_width),
    order: Number(raw.order) || 0,
    requires_login: Boolean(metadata.requires_login || raw.requires_login),
    attach_pet_id: Boolean(metadata.attach_pet_id),
    is_feature: Boolean(featureId) || metadata.quick_action_source === 'feature_item',
    feature_item_id: featureId,
    region_access_open: raw.region_access_open,
    target_type: firstText(raw.target_type, raw.action_type),
    target_value: firstText(raw.target_value, value),
    target_webview_auth_enabled: isOn(raw.target_webview_auth_enabled),
    blocked_target_type: firstText(raw.blocked_target_type),
    blocked_target_value: firstText(raw.blocked_target_value),
    blocked_target_webview_auth_enabled: isOn(raw.blocked_target_webview_auth_enabled),
  }
}

/** In the order that the backend asks for; equal ones stay as they came. */
export const readQuickActions = (answer: unknown): QuickAction[] =>
  (Array.isArray(answer) ? answer : []).map(raw => normalizeQuickAction(fieldsOf(raw))).sort((a, b) => a.order - b.order)
