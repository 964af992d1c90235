// Cuts the code of the browser build into files: some that the page starts with, and one for each
// `import()`. The bundler's own cut brings along at the start whatever two screens share.
const { createHash } = require('node:crypto')
const { basename, extname } = require('node:path')

/** What the same screens share has a file of its own from this size on; all the rest has one together. */
const OWN_FILE = 10_000

/** Several files of about this size are read side by side, which takes a browser less than one. */
const PIECE = 300_000

function inPieces(lines) {
  const pieces = []
  let size = PIECE
  for (const line of lines) {
    if (size >= PIECE) {
      pieces.push([])
      size = 0
    }
    pieces.at(-1).push(line)
    size += line.length
  }
  return pieces
}

const codeOf = (module) => module.output.find(({ type }) => type.startsWith('js/')).data.code

/** The modules behind a module that must be there before it can run, itself included. */
function closureOf(path, modules, found = new Set()) {
  if (!modules.has(path) || found.has(path)) return found
  found.add(path)
  for (const { absolutePath, data } of modules.get(path).dependencies.values()) {
    if (!data.data.asyncType) closureOf(absolutePath, modules, found)
  }
  return found
}

function importedLater(modules) {
  const dependencies = [...modules.values()].flatMap((module) => [...module.dependencies.values()])
  return new Set(dependencies.filter(({ data }) => data.data.asyncType).map((d) => d.absolutePath))
}

/** Which modules lie in which file, and which files each `import()` waits for: all that it may run. */
function cut(start, modules) {
  const users = new Map()
  const imports = [...importedLater(modules)]
  for (const path of imports) {
    for (const needed of closureOf(path, modules)) {
      if (!start.has(needed)) users.set(needed, [...(users.get(needed) ?? []), path])
    }
  }
  const groups = new Map()
  for (const [path, by] of users) {
    const key = by.join()
    groups.set(key, [...(groups.get(key) ?? []), path])
  }
  const files = new Map()
  for (const paths of groups.values()) {
    const [first] = paths
    const size = paths.reduce((sum, path) => sum + codeOf(modules.get(path)).length, 0)
    const isShared = users.get(first).length > 1
    const name = isShared && size < OWN_FILE ? 'shared' : isShared ? first : users.get(first)[0]
    files.set(name, [...(files.get(name) ?? []), ...paths])
  }
  const needs = new Map(
    imports.map((path) => [
      path,
      [...files.keys()].filter((name) =>
        files.get(name).some((module) => users.get(module).includes(path)),
      ),
    ]),
  )
  return { files, needs }
}

const unescaped = (code) =>
  code.replace(/\\u([0-9a-f]{4})/gi, (_, hex) => String.fromCharCode(Number.parseInt(hex, 16)))
const escaped = (value) =>
  JSON.stringify(value).replace(
    /[^ -~]/g,
    (letter) => `\\u${letter.charCodeAt(0).toString(16).padStart(4, '0')}`,
  )

/** English in two parts: what the code of the start can say, and all the rest. */
function divideTexts(english, entry, modules) {
  const run = (path) => {
    const { dependencies } = modules.get(path)
    const needed = [...dependencies.values()].map(({ absolutePath }) => absolutePath)
    const exported = {}
    const define = (factory) => factory(globalThis, run, run, run, {}, exported, needed)
    new Function('__d', codeOf(modules.get(path)))(define)
    return exported
  }
  // By their letters alone: signs may be written in several ways.
  const letters = (text) => text.replace(/\\[^u]|[^\p{L}\p{N}]/gu, '')
  const start = [...closureOf(entry, modules)].filter((path) => !path.includes('/i18n/tables/'))
  const said = letters(start.map((path) => unescaped(codeOf(modules.get(path)))).join())
  const isSaid = ([text]) => said.includes(letters(text))
  const texts = Object.entries(run(english).en)
  return [texts.filter(isSaid), texts.filter((text) => !isSaid(text))].map(Object.fromEntries)
}

/** What `import()` does in the browser, in place of the bundler's own: see `codeFiles` for the tables. */
function importCode(global, require, _importDefault, _importAll, module) {
  const { files, needs } = global.codeFiles
  const arriving = new Map()

  function load(file) {
    if (arriving.has(file)) return arriving.get(file)
    const arrival = new Promise((resolve, reject) => {
      const script = document.createElement('script')
      script.src = files[file]
      const fail = (isGone = false) => {
        arriving.delete(file) // the next need asks again
        script.remove()
        reject(Object.assign(new Error(`${files[file]} did not arrive.`), { isGone }))
      }
      // A line that has died says nothing, and whoever waits for a screen needs a way out.
      const limit = setTimeout(fail, 30000)
      script.onload = () => {
        clearTimeout(limit)
        resolve()
      }
      script.onerror = async () => {
        // Gone are the files of a build that a newer one has replaced: only a fresh start helps.
        const answer = await fetch(script.src, { method: 'HEAD' }).catch(() => null)
        clearTimeout(limit)
        fail(answer?.status === 404)
      }
      document.head.append(script)
    })
    arriving.set(file, arrival)
    return arrival
  }

  module.exports = async (id) => {
    await Promise.all(needs[id].map(load))
    return require.importAll(id)
  }
}

/**
 * The files of the browser build, in the form in which the bundler hands them on. `own` are the
 * modules that differ here: the one with the English texts, the one behind `import()`, and the one
 * that runs before the other files are there.
 */
exports.codeFiles = (entry, own, scripts, graph, options, runFirst) => {
  const idOf = options.createModuleId
  const [firstTexts, laterTexts] = divideTexts(own.english, entry, graph.dependencies)
  const moduleOf = (factory) => ({
    dependencies: new Map(),
    output: [{ type: 'js/module', data: { code: `__d(${factory});` } }],
  })
  const modules = new Map(graph.dependencies)
    .set(own.english, moduleOf(`function(g,r,i,a,m,e){e.en=${escaped(firstTexts)}}`))
    .set(own.importCode, moduleOf(importCode))
  const define = (path) => {
    const module = modules.get(path)
    const ids = [...module.dependencies.values()].map((d) => d.absolutePath && idOf(d.absolutePath))
    const code = codeOf(module)
    const factory = code.slice(code.indexOf('(') + 1, code.lastIndexOf(')'))
    // In brackets, since browsers then compile it while the file arrives and not when it first runs.
    return `__d((${factory}),${idOf(path)},${JSON.stringify(ids)});`
  }
  const file = (path, lines, isAsync = true) => {
    const source = lines.join('\n')
    const hash = createHash('md5').update(source).digest('hex')
    const filename = `_expo/static/js/web/${basename(path, extname(path))}-${hash}.js`
    const metadata = { isAsync, requires: [], modulePaths: [], paths: {} }
    return { type: 'js', originFilename: path, filename, metadata, source }
  }

  const start = closureOf(entry, modules)
  const { files, needs } = cut(start, modules)
  const later = new Map([...files].map(([name, paths]) => [name, file(name, paths.map(define))]))
  // Whatever loads later may say anything, so these come along.
  const texts = `Object.assign(__r(${idOf(own.english)}).en,${escaped(laterTexts)});`
  later.set('texts', file('texts', [texts]))
  const names = [...later.keys()]
  const table = {
    files: names.map((name) => `/${later.get(name).filename}`),
    needs: Object.fromEntries(
      [...needs].map(([path, needed]) => [
        idOf(path),
        ['texts', ...needed].map((name) => names.indexOf(name)),
      ]),
    ),
  }
  const first = closureOf(own.headStart, modules)
  const head = [...scripts.map(codeOf), ...[...first].map(define), `__r(${idOf(own.headStart)});`]
  const rest = [...start].filter((path) => !first.has(path))
  const isLibrary = (path) => path.includes('/node_modules/')
  const run = [...runFirst, entry].filter((path) => start.has(path))
  const app = [
    `globalThis.codeFiles=${JSON.stringify(table)};`,
    ...rest.filter((path) => !isLibrary(path)).map(define),
    // In a turn of its own: what the head has asked the browser's storage for is then heard first.
    `setTimeout(()=>{${run.map((path) => `__r(${idOf(path)});`).join('')}});`,
  ]
  return [
    file('head', head, false),
    ...inPieces(rest.filter(isLibrary).map(define)).map((lines) => file('libraries', lines, false)),
    file('app', app, false),
    ...later.values(),
  ]
}
