/** What older web views lack, from Chromium 88 on. */
export {}

const missing = (owner: object, calls: Record<string, unknown>) => {
  for (const [name, value] of Object.entries(calls))
    if (!(name in owner)) Object.defineProperty(owner, name, { value, writable: true, configurable: true })
}

missing(Object, { hasOwn: (record: object, key: PropertyKey) => Object.prototype.hasOwnProperty.call(record, key) })

// The address of a blob ends with such an id.
missing(crypto, { randomUUID: () => URL.createObjectURL(new Blob()).slice(-36) })

if (!('inert' in HTMLElement.prototype)) {
  Object.defineProperty(HTMLElement.prototype, 'inert', {
    get(this: HTMLElement) {
      return this.hasAttribute('inert')
    },
    set(this: HTMLElement, on: boolean) {
      this.toggleAttribute('inert', on)
    },
  })
}

missing(AbortSignal, {
  timeout(time: number) {
    const ending = new AbortController()
    setTimeout(() => ending.abort(), time)
    return ending.signal
  },
})

type Test = (item: unknown, index: number) => boolean

missing(Array.prototype, {
  at(this: unknown[], index: number) {
    return this[index < 0 ? this.length + index : index]
  },
  toSorted(this: unknown[], order?: (one: unknown, other: unknown) => number) {
    return [...this].sort(order)
  },
  toReversed(this: unknown[]) {
    return [...this].reverse()
  },
  findLastIndex(this: unknown[], test: Test) {
    let index = this.length - 1
    while (index >= 0 && !test(this[index], index)) index--
    return index
  },
  findLast(this: unknown[], test: Test) {
    return this[this.findLastIndex(test)]
  },
})
