/**
 * Finds every Chinese text of the code and fails when English lacks it. Mark a text that is never
 * shown with `// not shown` on its line, or put `// texts off` and `// texts on` around several.
 *
 *   npx tsx scripts/checkTexts.ts --tidy   takes out of all tables what the code says no more
 */
import { readdirSync, readFileSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { pathToFileURL } from 'node:url'
import { parse } from '@babel/parser'
import type { TranslationTable } from '../src/i18n/i18n'
import { onlineService } from '../src/i18n/tables/en/onlineService'
import { en, englishAreas } from '../src/i18n/tables/english'

type Node = { type: string; loc: { start: { line: number }; end: { line: number } } }
type FoundText = { line: number; text: string; problem?: string }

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
      case 'Identifier': // the key of an object, such as a group's name
        return add(node, node.name as string)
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
        visit(node.key)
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

const word = (...forms: string[]) => new RegExp(`(?<!\\p{L})(${forms.join('|')})(?!\\p{L})`, 'iu')

/**
 * Words that a language does without. French says "vous" to everybody, a sudden "tu" would look like
 * fraud; and the phrase that saves a wallet has one name, or its owner looks for a second one.
 */
const unwanted: { [language: string]: RegExp } = {
  en: /seed phrase|mnemonic/i,
  es: /semilla|mnemotécnic/i,
  pt: /semente|mnemônic/i,
  fr: word('tu', 'te', 'toi', 'ton', 'ta', 'tes', "t['’]\\p{L}+", 'phrase secrète'),
  de: /seed|mnemon/i,
  ru: /мнемон|фраз\p{L}+ восстановления/iu,
  ja: /シード|ニーモニック/,
  hi: /सीड|निमोनिक/,
  ar: /العبارة السرية|عبارتها السرية/,
  vi: /hạt giống/i,
  th: /ซีด/,
  ms: /benih|mnemonik/i,
  ko: /시드|니모닉/,
}

export function wordProblems(file: string, language: string, table: TranslationTable): string[] {
  return Object.values(table).flatMap((value) => {
    const [found] = unwanted[language]?.exec(value) ?? []
    return found ? [`${file}: "${found}" has another word in this language: "${value}"`] : []
  })
}

/** What is wrong with the English itself. */
export function tableProblems(areas: typeof englishAreas): string[] {
  const problems: string[] = []
  const seen = new Map<string, { area: string; value: string }>()
  for (const [area, table] of Object.entries(areas)) {
    const file = `src/i18n/tables/en/${area}.ts`
    problems.push(...placeholderProblems(file, table), ...wordProblems(file, 'en', table))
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

type Table = { file: string; language: string; table: TranslationTable }

const areas: Table[] = Object.entries(englishAreas).map(([area, table]) => ({
  file: `src/i18n/tables/en/${area}.ts`,
  language: 'en',
  table,
}))

const furtherTables = (): Promise<Table[]> =>
  Promise.all(
    readdirSync('src/i18n/tables')
      .filter((name) => name.endsWith('.ts') && name !== 'english.ts')
      .map(async (name) => {
        const file = `src/i18n/tables/${name}`
        const [table = {}] = Object.values(await import(pathToFileURL(file).href))
        return { file, language: name.slice(0, -3), table: table as TranslationTable }
      }),
  )

type Source = { path: string; texts: FoundText[] }

/** Where to write the English of a file: beside that of its other texts, or of its neighbours'. */
function homeOf(path: string, sources: Source[], tables: Table[]): string | undefined {
  // Words such as "Cancel" are shown everywhere.
  const own = tables.filter(({ file }) => path.startsWith('src/ui/') || !file.endsWith('/ui.ts'))
  for (let place = path; place !== '.'; place = dirname(place)) {
    const near = sources.filter((source) => source.path.startsWith(place))
    const held = own.map(({ file, table }) => {
      const texts = near.flatMap(({ texts }) =>
        texts.filter(({ text }) => Object.hasOwn(table, text)),
      )
      return { file, count: texts.length }
    })
    const [most] = held.sort((one, other) => other.count - one.count)
    if (most?.count) return most.file
  }
  return undefined
}

/** The source of a table without the entries that are left over. */
export function withoutTexts(source: string, isLeftOver: (text: string) => boolean): string {
  const entry = /^ {2}('(?:[^'\\]|\\.)*'|"[^"]*"|[^\s'":/]+):.*\n(?: {4}.*\n)*/gm
  return source.replace(entry, (whole, key: string) =>
    isLeftOver(key.replace(/^['"]|['"]$/g, '').replaceAll("\\'", "'")) ? '' : whole,
  )
}

async function main(tidies: boolean) {
  const further = await furtherTables()
  const problems = tableProblems(englishAreas)
  // A text that a further language lacks is shown in English, so only what it has is checked.
  for (const { file, language, table } of further) {
    problems.push(...placeholderProblems(file, table), ...wordProblems(file, language, table))
  }

  const sources = sourceFiles().map((path) => ({
    path,
    texts: findTexts(readFileSync(path, 'utf8'), path.endsWith('x')),
  }))
  const texts = new Set(Object.keys(onlineService))
  for (const { path, texts: found } of sources) {
    for (const { line, text, problem } of found) {
      texts.add(text)
      if (problem) problems.push(`${path}:${line}: "${text}" ${problem}`)
      else if (!Object.hasOwn(en, text)) {
        const home = homeOf(path, sources, areas)
        problems.push(`${path}:${line}: "${text}" has no English: write it into ${home}`)
      }
    }
  }

  const isLeftOver = (text: string) => hasChinese(text) && !texts.has(text)
  const tables = [...areas, ...further]
  const leftOver = tables.flatMap(({ table }) => Object.keys(table).filter(isLeftOver))
  if (tidies) {
    for (const { file } of tables) {
      writeFileSync(file, withoutTexts(readFileSync(file, 'utf8'), isLeftOver))
    }
  } else if (leftOver.length > 0) {
    const names = [...new Set(leftOver)].map((text) => `"${text}"`).join(', ')
    console.log(`Translated, but shown nowhere (--tidy takes them out): ${names}`)
  }

  for (const problem of problems) console.error(problem)
  console.log(`Texts: ${texts.size} checked, ${problems.length} problems`)
  if (problems.length || !sources.length) process.exitCode = 1
}

if (import.meta.url === pathToFileURL(process.argv[1] ?? '').href) {
  await main(process.argv.includes('--tidy'))
}
