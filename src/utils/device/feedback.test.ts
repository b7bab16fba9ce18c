import { expect, it } from 'vitest'

import {
  normalizeLoadingOptions,
  normalizeModalOptions,
  normalizeToastOptions,
  type LoadingOptions,
  type ModalOptions,
  type ToastOptions,
} from './feedback'

it.each<[ToastOptions | string, string, boolean]>([
  [{ title: 'x', type: 'fail' }, 'error', true],
  [{ title: 'x', kind: ' Notice ' }, 'info', true],
  [{ title: '保存失败', type: 'none' }, 'plain', false],
  [{ title: '保存失败' }, 'success', true],
  [{ title: '保存失败', icon: 'none' }, 'error', true],
  [{ title: '请选择宠物', icon: 'none' }, 'warning', false],
  [{ title: '已复制', icon: 'none' }, 'success', true],
  [{ title: '加载中...', icon: 'none' }, 'info', false],
  [{ title: '领取成功', image: '/static/icons/heart.svg' }, 'success', false],
  ['已保存', 'success', true],
])('gives the toast %j the kind %s, with its mark: %s', (options, kind, showIcon) => {
  expect(normalizeToastOptions(options)).toMatchObject({ kind, showIcon, duration: 2400 })
})

it.each<[ModalOptions, boolean]>([
  [{ title: '确定吗', confirmText: '删除' }, true],
  [{ title: '退出登录' }, true],
  [{ title: '清理', confirmColor: '#FF383C' }, true],
  [{ title: '更换头像' }, false],
])('knows whether %j is dangerous: %s', (options, danger) => {
  expect(normalizeModalOptions(options).danger).toBe(danger)
})

it.each<[LoadingOptions, number]>([
  [{}, 20_000],
  [{ duration: 5000 }, 5000],
  [{ duration: 5000, timeoutMs: 800 }, 800],
  [{ timeoutMs: 0 }, 0],
  [{ autoClose: false, duration: 5000 }, 0],
])('closes the loading %j after %s ms', (options, timeoutMs) => {
  expect(normalizeLoadingOptions(options).timeoutMs).toBe(timeoutMs)
})
