/*
 * Parses sources with Babel, indexes the functions and relative imports of each file, and reports
 * components and hooks by path, name and reason. From this index, findOutdated follows calls
 * across files to see whether rendering reaches the clock, and compares dependency lists with the
 * names in their callbacks. Names are compared as text, without regard to scopes, so the result is
 * an approximation. The first test checks the rules on small samples, the second applies them to
 * the app.
 */
import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { parse } from '@babel/parser'
import { expect, test } from 'vitest'

// React Compiler caches values until their dependencies change. It doesn't know that the time
// changes, and removes dependencies that the function doesn't read. This test finds components that
// would show outdated values.

type Node = { type: string; [field: string]: unknown }
/**
 * Imports are listed by local name: in a/Row.tsx, `import { age as ageOf } from './times'` maps
 * ageOf to a/times and age.
 */
type File = { functions: Map<string, Node>; imports: Map<string, { from: string; name: string }> }

/**
 * Object() lets null and undefined pass through here without an error.
 */
const isNode = (value: unknown): value is Node => typeof Object(value).type === 'string'
/**
 * The lookahead excludes types such as TSFunctionType, which never run.
 */
const isFunction = ({ type }: Node) => /^(?!TS).*(Function|Method)/.test(type)
const listOf = (value: unknown) => (value ?? []) as Node[]
const partsOf = (node: Node) => Object.values(node).flat().filter(isNode)

/**
 * Lists a node before its parts, which droppedDependencies relies on to find the root of an
 * expression.
 */
function allIn(node: Node, found: Node[] = []): Node[] {
  found.push(node)
  for (const part of partsOf(node)) allIn(part, found)
  return found
}

/** Returns the name of an identifier, literal or member expression. */
function nameOf(node: unknown): string {
  // A member expression gives its last part, so Date.now gives "now". A missing node gives
  // "undefined".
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
      // Looks inside memo(…) and useCallback(…), so that the function is found under the
      // variable's name.
      const isWrapped = /^(memo|useCallback)$/.test(nameOf(init.callee))
      const [fn = init] = isWrapped ? listOf(init.arguments) : []
      if (isFunction(fn)) file.functions.set(nameOf(id), fn)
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

/** Functions that call their callbacks immediately, not at a tap or later. */
const IMMEDIATE =
  /^(map|flatMap|filter|find\w*|some|every|reduce|forEach|sort|toSorted|from|useMemo)$/

/** Returns the functions that a node calls while it runs. */
function calledBy(node: Node): Node[] {
  // Other attributes give nothing: a function in onPress runs at a tap, not while rendering.
  const isRenderProp = node.type === 'JSXAttribute' && /^render/.test(nameOf(node.name))
  if (isRenderProp) return partsOf(node.value as Node)
  if (node.type === 'JSXElement') return listOf(node.children).flatMap(partsOf)
  return IMMEDIATE.test(nameOf(node.callee)) ? listOf(node.arguments) : []
}

function findOutdated(sources: Record<string, string>): string[] {
  // Keys have no extension and no .web, so they equal the paths that read() stores for imports.
  const files = new Map(
    Object.entries(sources).map(([path, source]) => [
      path.replace(/(\.web)?\.tsx?$/, ''),
      read(path, source),
    ]),
  )

  /** Whether a call with this many arguments depends on the current time. */
  function readsClock(fn: Node, argumentCount: number, file: File, callers: Node[] = []): boolean {
    // An async function can't return its result to the render, and a function that is already
    // being followed would recurse forever.
    if (fn.async || callers.includes(fn)) return false
    const readsNow = (node: Node): boolean => {
      const { type, callee } = node
      const name = nameOf(callee)
      const count = listOf(node.arguments).length
      if (type === 'NewExpression' && name === 'Date' && count === 0) return true
      if (type === 'CallExpression' && name === 'now') return true
      // Follows calls of plain names, not of methods. Hooks are left out, so that components can
      // get the time from useNow().
      if (type === 'CallExpression' && Object(callee).name && !/^use[A-Z]/.test(name)) {
        const imported = file.imports.get(name)
        const calledFile = imported ? files.get(imported.from) : file
        const called = calledFile?.functions.get(imported?.name ?? name)
        if (calledFile && called && readsClock(called, count, calledFile, [...callers, fn]))
          return true
      }
      // Functions that run immediately are searched too; others are skipped, because they run
      // later.
      const called = calledBy(node).filter(isFunction)
      return (
        called.flatMap(partsOf).some(readsNow) ||
        partsOf(node).some((part) => !isFunction(part) && readsNow(part))
      )
    }
    // Defaults count only for parameters that the call leaves out. With `age = (time, now =
    // Date.now())`, ageOf(time) reads the clock, but ageOf(time, useNow()) doesn't.
    return [fn.body as Node, ...listOf(fn.params).slice(argumentCount)].some(readsNow)
  }

  function droppedDependencies(fn: Node): string[] {
    return allIn(fn).flatMap(({ callee, arguments: given }) => {
      const [callback, dependencies] = /^use(Memo|Callback)$/.test(nameOf(callee))
        ? listOf(given)
        : []
      const usedNames = new Set(callback && allIn(callback).map(nameOf))
      // The root of user.id is user: the member expression has no name itself, and its object
      // comes next.
      const roots = listOf(dependencies?.elements).map((part) =>
        allIn(part).find(({ name }) => name),
      )
      return roots.map(nameOf).filter((name) => !usedNames.has(name))
    })
  }

  return [...files].flatMap(([path, file]) =>
    [...file.functions].flatMap(([name, fn]) => {
      const directives = listOf(Object(fn.body).directives).map(({ value }) => nameOf(value))
      // Other functions are not reported themselves, but matter if a component or hook calls them.
      if (!/^(use)?[A-Z]/.test(name) || directives.includes('use no memo')) return []
      const clock = readsClock(fn, listOf(fn.params).length, file) ? ['time'] : []
      return [...clock, ...droppedDependencies(fn)].map((what) => `${path}, ${name}: ${what}`)
    }),
  )
}

test('finds only components with outdated values', () => {
  // Old is found across both files: ages calls ageOf within map, and the default of age reads the
  // clock. In useTotal, the callback reads user but not total.
  const sources = {
    'a/times.ts': 'export const age = (time, now = Date.now()) => now - time',
    'a/Row.tsx': `
      import { age as ageOf } from './times'
      const ages = (time) => [time].map((one) => ageOf(one))
      const Old = memo(({ time }) => <Text>{ages(time)}</Text>)
      const List = () => <Rows>{(time) => ageOf(time)}</Rows>
      const Fresh = ({ time }) => <Text onPress={() => ages(time)}>{ageOf(time, useNow())}</Text>
      function useTotal(user, total) {
        return useCallback(() => ask(user.id), [user, total])
      }
      function useOwn(user) {
        'use no memo'
        return useMemo(() => new Date(), [user])
      }`,
  }
  expect(findOutdated(sources)).toEqual([
    'a/Row, Old: time',
    'a/Row, List: time',
    'a/Row, useTotal: total',
  ])
})

test('no component shows outdated values: useNow() and useToday() return the current time', () => {
  // The path is relative, so the tests have to run in the root folder of the repository.
  const paths = readdirSync('src', { recursive: true, encoding: 'utf8' })
    .filter((path) => /\.tsx?$/.test(path) && !/\.test\.|\.native\.|i18n.tables/.test(path))
    .map((path) => join('src', path))
  const sources = paths.map((path) => [path, readFileSync(path, 'utf8')])
  expect(findOutdated(Object.fromEntries(sources))).toEqual([])
})
