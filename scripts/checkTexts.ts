/**
 * Finds every Chinese text of the code and fails when English lacks it. Mark a text that is never
 * shown with `// not shown` on its line, or put `// texts off` and `// texts on` around several.
 */
import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { pathToFileURL } from 'node:url'
import { parse } from '@babel/parser'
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

/** What is wrong with the English itself. */
export function tableProblems(areas: typeof englishAreas): string[] {
  const problems: string[] = []
  const seen = new Map<string, { area: string; value: string }>()
  const placeholders = (text: string) => (text.match(/\{\w+\}/g) ?? []).sort().join(' ')
  for (const [area, table] of Object.entries(areas)) {
    for (const [key, value] of Object.entries(table)) {
      const where = `src/i18n/tables/en/${area}.ts: "${key}"`
      if (placeholders(key) !== placeholders(value)) {
        problems.push(`${where} does not hold its placeholders once each: "${value}"`)
      }
      const other = seen.get(key)
      if (other && other.value !== value) {
        problems.push(`${where} is "${value}" here and "${other.value}" in ${other.area}.ts`)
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

function main() {
  const problems = tableProblems(englishAreas)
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

if (import.meta.url === pathToFileURL(process.argv[1] ?? '').href) main()
