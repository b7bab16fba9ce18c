import { computed, ref, shallowRef, type Ref } from 'vue'

import { useScrollPage } from '@/phone'
import { showAppToast } from '@/utils/device/feedback'

import { priceOf, specFields, type Product, type ProductSpec } from '../product'
import { groupSpecs, initialSpecs, stockFor, validQuantity, type Chosen } from './specs'

const tell = (title: string, type: 'warning' | 'info' = 'warning') => void showAppToast({ title, type })

/** Which specs of a product, and how many pieces. */
export function useSelection(product: Readonly<Ref<Product | undefined>>) {
  const selectedSpecs = shallowRef<Chosen>(new Map())
  const quantity = ref(1)
  /** A purchase waits for the choice. */
  const asked = ref(false)
  const { toFirstError } = useScrollPage()

  const groupedSpecs = computed(() => groupSpecs(product.value?.specs))
  const specs = computed(() => [...selectedSpecs.value.values()])
  const currentPrice = computed(() => (product.value ? priceOf(product.value, specs.value) : 0))
  const currentStock = computed(() => (product.value ? stockFor(product.value, specs.value) : 0))
  const selectedSpecsText = computed(() => specs.value.map(({ spec_name, spec_value }) => `${spec_name}:${spec_value}`).join('，'))

  function initializeSpecs() {
    selectedSpecs.value = initialSpecs(groupedSpecs.value)
  }

  function selectSpec(spec: ProductSpec) {
    if (!(spec.stock > 0)) return tell('该规格暂无库存')
    selectedSpecs.value = new Map([...selectedSpecs.value, [spec.spec_name, spec]])
    quantity.value = validQuantity(quantity.value, currentStock.value)
  }

  function checkQuantity(typed: string) {
    if (Number(typed) > currentStock.value && currentStock.value > 0) tell('数量不能超过库存')
    quantity.value = validQuantity(typed, currentStock.value)
  }

  function step(by: 1 | -1) {
    const wanted = quantity.value + by
    if (wanted >= 1 && wanted <= currentStock.value) quantity.value = wanted
  }

  /** The line that a cart or an order gets; nothing, and the user is told, while something is missing. */
  function chosenLine() {
    const groups = groupedSpecs.value
    if (groups.length !== specs.value.length) {
      asked.value = true
      void toFirstError()
      return tell('请选择完整的商品规格')
    }
    if (!product.value || currentStock.value <= 0) return tell('商品已售罄', 'info')
    return { product_id: product.value.id, quantity: quantity.value, ...specFields(specs.value.map(({ id }) => id)) }
  }

  return {
    quantity,
    groupedSpecs,
    currentPrice,
    currentStock,
    selectedSpecsText,
    isSelected: (spec: ProductSpec) => selectedSpecs.value.get(spec.spec_name)?.id === spec.id,
    isMissing: (group: string) => asked.value && !selectedSpecs.value.has(group),
    initializeSpecs,
    selectSpec,
    checkQuantity,
    step,
    chosenLine,
  }
}
