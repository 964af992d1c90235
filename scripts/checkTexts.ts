/**
 * Finds all Chinese texts in the code and fails if one has no English translation. Exclude texts
 * that users never see with `// not shown` on their line, or with `// texts off` and `// texts on`
 * around several.
 *
 * npx tsx scripts/checkTexts.ts --tidy removes unused texts from all tables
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

/** Returns the Chinese texts of a source file that users may see. */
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
      case 'Identifier': // the key of an object, such as the name of a group
        return add(node, node.name as string)
      case 'JSXText':
        return add(node, (node.value as string).trim(), 'is not translated: use t()')
      case 'TemplateLiteral': {
        const parts = (node.quasis as { value: { cooked: string } }[]).map((q) => q.value.cooked)
        const isConcatenated = parts.length > 1
        add(
          node,
          parts.join('…'),
          isConcatenated ? 'is concatenated: use {placeholders} and fmtT' : undefined,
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
  const lines = new Set<number>()
  const ranges: { from: number; to: number }[] = []
  for (const { value, loc } of comments) {
    const line = loc?.start.line ?? 0
    const directive = value.trim()
    const open = ranges.at(-1)
    if (directive.startsWith('not shown')) lines.add(line)
    if (directive.startsWith('texts off')) ranges.push({ from: line, to: Number.POSITIVE_INFINITY })
    if (directive.startsWith('texts on') && open) open.to = line
  }
  return (line: number) =>
    lines.has(line) || ranges.some(({ from, to }) => from < line && line < to)
}

const placeholders = (text: string) => (text.match(/\{\w+\}|%n/g) ?? []).sort().join(' ')

/** Returns the capital letters that stand for numbers, as in "N%". */
const bareCapitals = (text: string) => [
  ...text.matchAll(/(?<!\p{Script=Latin})[NMXY](?!\p{Script=Latin})/gu),
]

/** Returns translations whose placeholders would be filled incorrectly. */
export function placeholderProblems(file: string, table: TranslationTable): string[] {
  const problems: string[] = []
  for (const [key, value] of Object.entries(table)) {
    if (placeholders(key) !== placeholders(value)) {
      problems.push(`${file}: "${key}" must contain each placeholder once: "${value}"`)
    }
    for (const [letter] of bareCapitals(key)) {
      // The app replaces the first such letter, even inside a word.
      const first = bareCapitals(value).find((found) => found[0] === letter)
      if (!first || value.indexOf(letter) < first.index) {
        problems.push(
          `${file}: "${key}" needs ${letter} before any word that contains it: "${value}"`,
        )
      }
    }
  }
  return problems
}

const wordPattern = (...forms: string[]) =>
  new RegExp(`(?<!\\p{L})(${forms.join('|')})(?!\\p{L})`, 'iu')

/**
 * Words to avoid in each language. In French, the app says "vous", so a sudden "tu" would look like
 * fraud. The recovery phrase has a single name, or users would look for a second one.
 */
const wordsToAvoid: { [language: string]: RegExp } = {
  en: /seed phrase|mnemonic/i,
  es: /semilla|mnemotécnic/i,
  pt: /semente|mnemônic/i,
  fr: wordPattern('tu', 'te', 'toi', 'ton', 'ta', 'tes', "t['’]\\p{L}+", 'phrase secrète'),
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
    const [found] = wordsToAvoid[language]?.exec(value) ?? []
    return found ? [`${file}: "${found}" is a word to avoid in this language: "${value}"`] : []
  })
}

/** Returns the problems of the English texts. */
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

const readOtherTables = (): Promise<Table[]> =>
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

/**
 * Suggests a table for a missing translation: the one with most texts of this file, or of its
 * folder.
 */
function suggestTable(path: string, sources: Source[], tables: Table[]): string | undefined {
  // General words such as "Cancel" appear in all areas.
  const candidates = tables.filter(
    ({ file }) => path.startsWith('src/ui/') || !file.endsWith('/ui.ts'),
  )
  for (let folder = path; folder !== '.'; folder = dirname(folder)) {
    const near = sources.filter((source) => source.path.startsWith(folder))
    const counts = candidates.map(({ file, table }) => {
      const texts = near.flatMap(({ texts }) =>
        texts.filter(({ text }) => Object.hasOwn(table, text)),
      )
      return { file, count: texts.length }
    })
    const [best] = counts.sort((left, right) => right.count - left.count)
    if (best?.count) return best.file
  }
  return undefined
}

/** Removes unused texts from the source of a table. */
export function removeTexts(source: string, isUnused: (text: string) => boolean): string {
  const entry = /^ {2}('(?:[^'\\]|\\.)*'|"[^"]*"|[^\s'":/]+):.*\n(?: {4}.*\n)*/gm
  return source.replace(entry, (whole, key: string) =>
    isUnused(key.replace(/^['"]|['"]$/g, '').replaceAll("\\'", "'")) ? '' : whole,
  )
}

async function main(removesUnused: boolean) {
  const otherTables = await readOtherTables()
  const problems = tableProblems(englishAreas)
  // The app falls back to English for texts missing in other languages, so only check existing
  // ones.
  for (const { file, language, table } of otherTables) {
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
        const table = suggestTable(path, sources, areas)
        problems.push(`${path}:${line}: "${text}" has no English translation: add it to ${table}`)
      }
    }
  }

  const isUnused = (text: string) => hasChinese(text) && !texts.has(text)
  const tables = [...areas, ...otherTables]
  const unused = tables.flatMap(({ table }) => Object.keys(table).filter(isUnused))
  if (removesUnused) {
    for (const { file } of tables) {
      writeFileSync(file, removeTexts(readFileSync(file, 'utf8'), isUnused))
    }
  } else if (unused.length > 0) {
    const names = [...new Set(unused)].map((text) => `"${text}"`).join(', ')
    console.log(`Unused translations (remove them with --tidy): ${names}`)
  }

  for (const problem of problems) console.error(problem)
  console.log(`Texts: ${texts.size} checked, ${problems.length} problems`)
  if (problems.length || !sources.length) process.exitCode = 1
}

if (import.meta.url === pathToFileURL(process.argv[1] ?? '').href) {
  await main(process.argv.includes('--tidy'))
}
