/**
 * Finds every Chinese text of the code and fails when English lacks it. Mark a text that is never
 * shown with `// not shown` on its line, or put `// texts off` and `// texts on` around several.
 */
import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { pathToFileURL } from 'node:url'
import { parse } from '@babel/parser'
import type { TranslationTable } from '../src/i18n/i18n'
import { en, englishAreas } from '../src/i18n/tables/english'

type Node = { type: string; loc: { start: { line: number }; end: { line: number } } }
export type FoundText = { line: number; text: string; problem?: string }

const hasChinese = (text: string) => /\p{Script=Han}/u.test(text)

/** The Chinese texts of one source file that somebody may get to see. */
export function findTexts(source: string, isTsx: boolean): FoundText[] {
  const ast = parse(source, {
    sourceType: 'module',
    plugins: isTsx ? ['typescript', 'jsx'] : ['typescript'],
  })
  const hidden = hiddenLines(ast.comments ?? [])
  const found: FoundText[] = []

  const add = (node: Node, text: string, problem?: string) => {
    const { start, end } = node.loc
    if (!hasChinese(text) || hidden(start.line) || hidden(end.line)) return
    found.push({ line: start.line, text, problem })
  }

  const visit = (value: unknown) => {
    if (Array.isArray(value)) return value.forEach(visit)
    if (!isNode(value)) return
    const node = value as Node & Record<string, unknown>
    switch (node.type) {
      case 'TSLiteralType':
        return
      case 'StringLiteral':
        return add(node, node.value as string)
      case 'JSXText':
        return add(node, (node.value as string).trim(), 'is shown without being looked up')
      case 'TemplateLiteral': {
        const parts = (node.quasis as { value: { cooked: string } }[]).map((q) => q.value.cooked)
        const glued = parts.length > 1
        add(
          node,
          parts.join('…'),
          glued ? 'is glued together: use {placeholders} and fmtT' : undefined,
        )
        return visit(node.expressions)
      }
      case 'ObjectProperty':
        if (node.computed) visit(node.key)
        return visit(node.value)
      default:
        for (const [field, child] of Object.entries(node)) {
          if (!field.endsWith('omments')) visit(child)
        }
    }
  }
  visit(ast.program)
  return found
}

const isNode = (value: unknown) => typeof value === 'object' && value !== null && 'type' in value

function hiddenLines(comments: readonly { value: string; loc?: Node['loc'] | null }[]) {
  const single = new Set<number>()
  const ranges: { from: number; to: number }[] = []
  for (const { value, loc } of comments) {
    const line = loc?.start.line ?? 0
    const note = value.trim()
    const open = ranges.at(-1)
    if (note.startsWith('not shown')) single.add(line)
    if (note.startsWith('texts off')) ranges.push({ from: line, to: Number.POSITIVE_INFINITY })
    if (note.startsWith('texts on') && open) open.to = line
  }
  return (line: number) =>
    single.has(line) || ranges.some(({ from, to }) => from < line && line < to)
}

const placeholders = (text: string) => (text.match(/\{\w+\}|%n/g) ?? []).sort().join(' ')

/** The letters that stand for numbers, as in "N%". */
const bareCapitals = (text: string) => [
  ...text.matchAll(/(?<!\p{Script=Latin})[NMXY](?!\p{Script=Latin})/gu),
]

/** The translations that would be filled wrongly. */
export function placeholderProblems(file: string, table: TranslationTable): string[] {
  const problems: string[] = []
  for (const [key, value] of Object.entries(table)) {
    if (placeholders(key) !== placeholders(value)) {
      problems.push(`${file}: "${key}" does not hold its placeholders once each: "${value}"`)
    }
    for (const [letter] of bareCapitals(key)) {
      // The number takes the place of the first such letter, whatever word it is in.
      const first = bareCapitals(value).find((found) => found[0] === letter)
      if (!first || value.indexOf(letter) < first.index) {
        problems.push(`${file}: "${key}" needs ${letter} before any word with it: "${value}"`)
      }
    }
  }
  return problems
}

/** What is wrong with the English itself. */
export function tableProblems(areas: typeof englishAreas): string[] {
  const problems: string[] = []
  const seen = new Map<string, { area: string; value: string }>()
  for (const [area, table] of Object.entries(areas)) {
    const file = `src/i18n/tables/en/${area}.ts`
    problems.push(...placeholderProblems(file, table))
    for (const [key, value] of Object.entries(table)) {
      const other = seen.get(key)
      if (other && other.value !== value) {
        problems.push(
          `${file}: "${key}" is "${value}" here and "${other.value}" in ${other.area}.ts`,
        )
      }
      seen.set(key, { area, value })
    }
  }
  return problems
}

function sourceFiles(): string[] {
  return ['src', 'workers', 'service'].flatMap((folder) =>
    readdirSync(folder, { recursive: true, encoding: 'utf8' })
      .map((name) => join(folder, name))
      .filter((path) => /\.tsx?$/.test(path) && !/\.test\.|node_modules|i18n.tables/.test(path)),
  )
}

/** A text that a further language lacks is shown in English, so only what it has is checked. */
async function furtherTableProblems(): Promise<string[]> {
  const problems: string[] = []
  for (const name of readdirSync('src/i18n/tables')) {
    if (!name.endsWith('.ts') || name === 'english.ts') continue
    const file = join('src/i18n/tables', name)
    const tables: Record<string, TranslationTable> = await import(pathToFileURL(file).href)
    for (const table of Object.values(tables)) problems.push(...placeholderProblems(file, table))
  }
  return problems
}

async function main() {
  const problems = [...tableProblems(englishAreas), ...(await furtherTableProblems())]
  const texts = new Set<string>()
  for (const path of sourceFiles()) {
    for (const found of findTexts(readFileSync(path, 'utf8'), path.endsWith('x'))) {
      const { line, text } = found
      const problem = found.problem ?? (Object.hasOwn(en, text) ? undefined : 'has no English')
      if (problem) problems.push(`${path}:${line}: "${text}" ${problem}`)
      texts.add(text)
    }
  }
  for (const problem of problems) console.error(problem)
  console.log(`Texts: ${texts.size} checked, ${problems.length} problems`)
  if (problems.length || !texts.size) process.exitCode = 1
}

if (import.meta.url === pathToFileURL(process.argv[1] ?? '').href) await main()
