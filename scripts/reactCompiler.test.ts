import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { parse } from '@babel/parser'
import { expect, test } from 'vitest'

// The compiler remembers what a component worked out until something changes that it knows of. It
// does not know of the time, and drops dependencies that the function beside them never reads.

type Node = { type: string; [field: string]: unknown }
type File = { functions: Map<string, Node>; imports: Map<string, { from: string; name: string }> }

const isNode = (value: unknown): value is Node => typeof Object(value).type === 'string'
const isFunction = ({ type }: Node) => /^(?!TS).*(Function|Method)/.test(type)
const listOf = (value: unknown) => (value ?? []) as Node[]
const partsOf = (node: Node) => Object.values(node).flat().filter(isNode)

function allIn(node: Node, found: Node[] = []): Node[] {
  found.push(node)
  for (const part of partsOf(node)) allIn(part, found)
  return found
}

/** Of a name, a text or a member. */
function nameOf(node: unknown): string {
  const { name, value, property } = Object(node)
  return property ? nameOf(property) : isNode(name) ? nameOf(name) : String(name ?? value)
}

function read(path: string, source: string): File {
  const file: File = { functions: new Map(), imports: new Map() }
  const { program } = parse(source, { sourceType: 'module', plugins: ['typescript', 'jsx'] })
  for (const node of allIn(program as unknown as Node)) {
    const { type, id, init } = node
    if (type === 'FunctionDeclaration') file.functions.set(nameOf(id), node)
    if (type === 'VariableDeclarator' && isNode(init)) {
      const isWrapped = /^(memo|useCallback)$/.test(nameOf(init.callee))
      const [made = init] = isWrapped ? listOf(init.arguments) : []
      if (isFunction(made)) file.functions.set(nameOf(id), made)
    }
    if (type === 'ImportDeclaration' && nameOf(node.source).startsWith('.')) {
      const from = join(path, '..', nameOf(node.source))
      for (const { imported, local } of listOf(node.specifiers)) {
        file.imports.set(nameOf(local), { from, name: nameOf(imported) })
      }
    }
  }
  return file
}

/** What calls its functions at once, and not at a tap or later. */
const AT_ONCE =
  /^(map|flatMap|filter|find\w*|some|every|reduce|forEach|sort|toSorted|from|useMemo)$/

/** The functions that a piece of code calls while it runs itself. */
function calledBy(node: Node): Node[] {
  const isDrawing = node.type === 'JSXAttribute' && /^render/.test(nameOf(node.name))
  if (isDrawing) return partsOf(node.value as Node)
  if (node.type === 'JSXElement') return listOf(node.children).flatMap(partsOf)
  return AT_ONCE.test(nameOf(node.callee)) ? listOf(node.arguments) : []
}

function standsStill(sources: Record<string, string>): string[] {
  const files = new Map(
    Object.entries(sources).map(([path, source]) => [
      path.replace(/(\.web)?\.tsx?$/, ''),
      read(path, source),
    ]),
  )

  /** Whether a call with so many arguments goes by the clock. */
  function readsClock(made: Node, given: number, file: File, callers: Node[] = []): boolean {
    if (made.async || callers.includes(made)) return false
    const runs = (node: Node): boolean => {
      const { type, callee } = node
      const name = nameOf(callee)
      const count = listOf(node.arguments).length
      if (type === 'NewExpression' && name === 'Date' && count === 0) return true
      if (type === 'CallExpression' && name === 'now') return true
      if (type === 'CallExpression' && Object(callee).name && !/^use[A-Z]/.test(name)) {
        const there = file.imports.get(name)
        const home = there ? files.get(there.from) : file
        const called = home?.functions.get(there?.name ?? name)
        if (home && called && readsClock(called, count, home, [...callers, made])) return true
      }
      const called = calledBy(node).filter(isFunction)
      return (
        called.flatMap(partsOf).some(runs) ||
        partsOf(node).some((one) => !isFunction(one) && runs(one))
      )
    }
    return [made.body as Node, ...listOf(made.params).slice(given)].some(runs)
  }

  function dropped(made: Node): string[] {
    return allIn(made).flatMap(({ callee, arguments: given }) => {
      const [work, needs] = /^use(Memo|Callback)$/.test(nameOf(callee)) ? listOf(given) : []
      const known = new Set(work && allIn(work).map(nameOf))
      const roots = listOf(needs?.elements).map((one) => allIn(one).find(({ name }) => name))
      return roots.map(nameOf).filter((name) => !known.has(name))
    })
  }

  return [...files].flatMap(([path, file]) =>
    [...file.functions].flatMap(([name, made]) => {
      const directives = listOf(Object(made.body).directives).map(({ value }) => nameOf(value))
      if (!/^(use)?[A-Z]/.test(name) || directives.includes('use no memo')) return []
      const clock = readsClock(made, listOf(made.params).length, file) ? ['time'] : []
      return [...clock, ...dropped(made)].map((what) => `${path}, ${name}: ${what}`)
    }),
  )
}

test('finds what stands still, and only that', () => {
  const sources = {
    'a/times.ts': 'export const age = (time, now = Date.now()) => now - time',
    'a/Row.tsx': `
      import { age as ageOf } from './times'
      const told = (time) => [time].map((one) => ageOf(one))
      const Old = memo(({ time }) => <Text>{told(time)}</Text>)
      const List = () => <Rows>{(time) => ageOf(time)}</Rows>
      const Fresh = ({ time }) => <Text onPress={() => told(time)}>{ageOf(time, useNow())}</Text>
      function useTotal(user, total) {
        return useCallback(() => ask(user.id), [user, total])
      }
      function useOwn(user) {
        'use no memo'
        return useMemo(() => new Date(), [user])
      }`,
  }
  expect(standsStill(sources)).toEqual([
    'a/Row, Old: time',
    'a/Row, List: time',
    'a/Row, useTotal: total',
  ])
})

test('no component stands still: useNow() and useToday() have the time', () => {
  const paths = readdirSync('src', { recursive: true, encoding: 'utf8' })
    .filter((path) => /\.tsx?$/.test(path) && !/\.test\.|\.native\.|i18n.tables/.test(path))
    .map((path) => join('src', path))
  const sources = paths.map((path) => [path, readFileSync(path, 'utf8')])
  expect(standsStill(Object.fromEntries(sources))).toEqual([])
})
