import { expect, it } from 'vitest'
import { defineComponent, h, ref } from 'vue'

import { showPage } from '../../../test/show-page'
import PageHeader from './PageHeader.vue'
import StickyGradientHeader from './StickyGradientHeader.vue'

const show = (props: Record<string, unknown>) => showPage(defineComponent(() => () => h(StickyGradientHeader, props)))

it.each([
  [10, '0', '0'],
  [11, '0.11', '1'],
  [300, '0.98', '1'],
])('at %s px is filled to %s, its shadow to %s', async (scrollTop, fill, shadow) => {
  const { find } = await show({ scrollTop, maxScroll: 100 })
  expect([find('.sticky__layer--fill')?.style.opacity, find('.sticky__layer--shadow')?.style.opacity]).toEqual([fill, shadow])
})

it.each([
  ['#fff', '255, 255, 255'],
  ['#F2F2F7', '242, 242, 247'],
  ['rgba(1, 2,3, 0.5)', '1, 2, 3'],
  ['tomato', '255, 255, 255'],
])('fills with the colour %s', async (color, rgb) => {
  const { find } = await show({ color })
  expect(find('.sticky__layer--fill')?.style.background).toContain(`rgb(${rgb})`)
})

it.each([
  ['88rpx', '44px'],
  ['12px', '12px'],
  [120, '120px'],
  ['much', '0px'],
])('keeps %s free until it is measured', async (collapsedPlaceholderHeight, height) => {
  const { find } = await show({ reservePlaceholder: true, collapsedPlaceholderHeight })
  expect((find('.sticky')!.previousElementSibling as HTMLElement).style.height).toBe(height)
})

it('follows its page, which passes nothing on', async () => {
  const { find, wait } = await showPage(defineComponent(() => () => h(PageHeader, { title: '奶茶', titleAfter: 120 })))
  const hidden = () => find('.bar__middle')?.className.includes('hidden')
  const scroll = async (top: number) => {
    const scroller = find('.page__scroller')!
    scroller.scrollTop = top
    scroller.dispatchEvent(new Event('scroll'))
    await wait()
  }
  await scroll(120)
  expect({ opacity: find('.sticky__layer--fill')?.style.opacity, hidden: hidden() }).toEqual({ opacity: '0.98', hidden: true })
  await scroll(500)
  expect(hidden()).toBe(false)
})

it('hides its title as soon as the page has something to show in its place', async () => {
  const titleAfter = ref(0)
  const { find, wait } = await showPage(defineComponent(() => () => h(PageHeader, { title: '猫咪社区', titleAfter: titleAfter.value })))
  titleAfter.value = 168
  await wait()
  expect(find('.bar__middle')?.className).toContain('hidden')
})
