import { existsSync } from 'node:fs'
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

/** The folders of `src/utils/`, lowest first, from the files that stand in none; above them the other domains, which know nothing of each other. */
const UTILS = ['plain', 'device', 'page', 'api', 'tracker', 'pet', 'user']

const root = path.dirname(import.meta.dirname)
const placeOf = file => path.relative(root, file).split(path.sep)
const utilsFolder = name => (existsSync(path.join(root, 'src/utils', name, '.')) && !name.includes('.') ? name : 'plain')
const levelOf = folder => (UTILS.includes(folder) ? UTILS.indexOf(folder) : UTILS.length)
const isTest = context => context.filename.endsWith('.test.ts')

const direction = {
  create(context) {
    const [top, place, area] = placeOf(context.filename)

    function check(node) {
      const source = node.source?.value
      if (typeof source !== 'string' || isTest(context)) return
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
      if (place === 'utils' && toPlace === 'utils' && !typesOnly) {
        const [from, to] = [utilsFolder(area), utilsFolder(toArea)]
        if (from !== to && levelOf(to) >= levelOf(from))
          report(`In utils/, ${from} may not call ${to}: a folder calls only those below it (${UTILS.join(', ')}).`)
      }
      if (place !== 'phone' && toPlace === 'phone' && toArea) report('What the phone offers stands in "@/phone" itself.')
    }
    return { ImportDeclaration: check, ExportNamedDeclaration: check, ExportAllDeclaration: check, ImportExpression: check }
  },
}

/** What a browser offers beyond the language, and beyond what only computes. */
const BROWSER = new Set(
  `window document globalThis self top parent localStorage sessionStorage indexedDB caches navigator location history screen console
  fetch XMLHttpRequest WebSocket EventSource Worker FileReader Image Audio Notification MutationObserver ResizeObserver IntersectionObserver
  addEventListener removeEventListener dispatchEvent postMessage matchMedia getComputedStyle requestAnimationFrame requestIdleCallback
  innerWidth innerHeight devicePixelRatio visualViewport scrollTo scrollBy open close alert confirm prompt`.split(/\s+/),
)

/** Code of the app that stands outside the phone. */
function isAppCode(context) {
  const [top, place] = placeOf(context.filename)
  return top === 'src' && place !== 'phone' && !isTest(context)
}

const phoneOnly = {
  create: context => ({
    'Program:exit'(program) {
      if (!isAppCode(context)) return
      const { through, set } = context.sourceCode.getScope(program)
      for (const { identifier: node } of [...through, ...(set.get('globalThis')?.references ?? [])]) {
        if (BROWSER.has(node.name))
          context.report({ node, message: `Only src/phone touches the browser: ask the phone instead of "${node.name}".` })
      }
    },
  }),
}

const oneClock = {
  create(context) {
    const check = node => {
      const { callee } = node
      const reads = callee.name === 'dayjs' || (node.type === 'NewExpression' && callee.name === 'Date') || isDateNow(callee)
      if (reads && node.arguments.length === 0 && isAppCode(context))
        context.report({ node, message: 'The time is read in one place: ask the phone for now().' })
    }
    return { NewExpression: check, CallExpression: check }
  },
}

const isDateNow = callee => callee.type === 'MemberExpression' && callee.object.name === 'Date' && callee.property.name === 'now'

/** How a path of the backend begins; pages and pictures of the app have paths too. */
const BACKEND_PATH = /^\/(?!pages\/|static\/)[a-z][\w-]*\//

const encodedPaths = {
  create(context) {
    const report = node => context.report({ node, message: 'A value in a backend path must be encoded: write apiPath`…`.' })
    return {
      TemplateLiteral(node) {
        const plain = node.expressions.length > 0 && node.parent.type !== 'TaggedTemplateExpression'
        if (plain && isAppCode(context) && BACKEND_PATH.test(node.quasis[0].value.raw)) report(node)
      },
      BinaryExpression(node) {
        if (node.operator === '+' && isAppCode(context) && BACKEND_PATH.test(node.left.value)) report(node)
      },
    }
  },
}

export default {
  meta: { name: 'house' },
  rules: { direction, 'phone-only': phoneOnly, 'one-clock': oneClock, 'encoded-paths': encodedPaths },
}
