import path from 'node:path'

/** Who may call whom: each place of `src/` imports itself and what stands to its right. */
const MAY_CALL = {
  pages: ['components', 'stores', 'utils', 'native', 'phone', 'config'],
  components: ['stores', 'utils', 'native', 'phone', 'config'],
  stores: ['utils', 'native', 'phone', 'config'],
  utils: ['stores', 'native', 'phone', 'config'],
  native: ['phone', 'config'],
  phone: [],
  config: ['phone'],
}

const root = path.dirname(import.meta.dirname)
const placeOf = file => path.relative(root, file).split(path.sep)

const direction = {
  create(context) {
    const [top, place, area] = placeOf(context.filename)
    const isTest = context.filename.endsWith('.test.ts')

    function check(node) {
      const source = node.source?.value
      if (typeof source !== 'string' || isTest) return
      const target = source.startsWith('@/')
        ? path.join(root, 'src', source.slice(2))
        : source.startsWith('.') && path.resolve(path.dirname(context.filename), source)
      if (!target) return
      const [toTop, toPlace, toArea] = placeOf(target)
      const typesOnly = node.importKind === 'type' || node.exportKind === 'type'

      const report = message => context.report({ node, message })
      if ((top === 'src' && toTop === 'backend') || (top === 'backend' && toTop === 'src')) {
        if (!typesOnly) report('backend/ and src/ share types only.')
        return
      }
      if (top !== 'src' || toTop !== 'src') return
      if (place === 'pages' && toPlace === 'pages' && area !== toArea)
        report('An area never imports another area: what both need moves up.')
      if (place !== toPlace && place in MAY_CALL && !MAY_CALL[place].includes(toPlace)) report(`${place}/ may not call ${toPlace}/.`)
    }
    return { ImportDeclaration: check, ExportNamedDeclaration: check, ExportAllDeclaration: check, ImportExpression: check }
  },
}

const BROWSER = new Set([
  'window',
  'document',
  'localStorage',
  'sessionStorage',
  'navigator',
  'location',
  'history',
  'fetch',
  'XMLHttpRequest',
])

const phoneOnly = {
  create(context) {
    const [top, place] = placeOf(context.filename)
    if (top !== 'src' || place === 'phone' || context.filename.endsWith('.test.ts')) return {}
    return {
      Identifier(node) {
        if (!BROWSER.has(node.name)) return
        const parent = node.parent
        if (parent.type === 'MemberExpression' && parent.property === node && !parent.computed) return
        if (/^(Property|TS|Import|MethodDefinition|PropertyDefinition|Export)/.test(parent.type) && parent.value !== node) return
        if (
          context.sourceCode.getScope(node).references.some(reference => reference.identifier === node && reference.resolved?.defs.length)
        )
          return
        context.report({ node, message: `Only src/phone touches the browser: ask the phone instead of "${node.name}".` })
      },
    }
  },
}

export default { meta: { name: 'house' }, rules: { direction, 'phone-only': phoneOnly } }
