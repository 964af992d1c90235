// Code splitting of the browser build: start-up files, and one chunk for each `import()`. The bundler's
// own code splitting would also load everything that two screens share at startup.
const { createHash } = require('node:crypto')
const { basename, extname } = require('node:path')

/**
 * Modules that are shared by the same screens get their own chunk from this size. Smaller ones are
 * all in one chunk.
 */
const MIN_CHUNK_SIZE = 10_000

/** Start-up libraries are split into files of about this size, which browsers load in parallel. */
const FILE_SIZE = 300_000

function splitLines(lines) {
  const files = []
  let size = FILE_SIZE
  for (const line of lines) {
    if (size >= FILE_SIZE) {
      files.push([])
      size = 0
    }
    files.at(-1).push(line)
    size += line.length
  }
  return files
}

const codeOf = (module) => module.output.find(({ type }) => type.startsWith('js/')).data.code

/** Returns a module with all modules that it imports statically, directly or not. */
function withStaticImports(path, modules, found = new Set()) {
  if (!modules.has(path) || found.has(path)) return found
  found.add(path)
  for (const { absolutePath, data } of modules.get(path).dependencies.values()) {
    if (!data.data.asyncType) withStaticImports(absolutePath, modules, found)
  }
  return found
}

function dynamicImports(modules) {
  const dependencies = [...modules.values()].flatMap((module) => [...module.dependencies.values()])
  return new Set(dependencies.filter(({ data }) => data.data.asyncType).map((d) => d.absolutePath))
}

/** Returns the modules of each chunk, and the chunks that each `import()` needs. */
function splitChunks(start, modules) {
  const users = new Map()
  const imports = [...dynamicImports(modules)]
  for (const path of imports) {
    for (const needed of withStaticImports(path, modules)) {
      if (!start.has(needed)) users.set(needed, [...(users.get(needed) ?? []), path])
    }
  }
  const groups = new Map()
  for (const [path, importers] of users) {
    const key = importers.join()
    groups.set(key, [...(groups.get(key) ?? []), path])
  }
  const files = new Map()
  for (const paths of groups.values()) {
    const [first] = paths
    const size = paths.reduce((sum, path) => sum + codeOf(modules.get(path)).length, 0)
    const isShared = users.get(first).length > 1
    const name =
      isShared && size < MIN_CHUNK_SIZE ? 'shared' : isShared ? first : users.get(first)[0]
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

/** Splits the English texts into those of the start-up code and all others. */
function splitTexts(english, entry, modules) {
  const run = (path) => {
    const { dependencies } = modules.get(path)
    const needed = [...dependencies.values()].map(({ absolutePath }) => absolutePath)
    const exported = {}
    const define = (factory) => factory(globalThis, run, run, run, {}, exported, needed)
    new Function('__d', codeOf(modules.get(path)))(define)
    return exported
  }
  // Compares only letters and digits, because other characters may be escaped differently.
  const letters = (text) => text.replace(/\\[^u]|[^\p{L}\p{N}]/gu, '')
  const start = [...withStaticImports(entry, modules)].filter(
    (path) => !path.includes('/i18n/tables/'),
  )
  const startText = letters(start.map((path) => unescaped(codeOf(modules.get(path)))).join())
  const isAtStart = ([text]) => startText.includes(letters(text))
  const texts = Object.entries(run(english).en)
  return [texts.filter(isAtStart), texts.filter((text) => !isAtStart(text))].map(Object.fromEntries)
}

/**
 * Replaces the bundler's implementation of `import()` in the browser. `codeFiles` provides the
 * tables.
 */
function importCode(global, require, _importDefault, _importAll, module) {
  const { files, needs } = global.codeFiles
  const pending = new Map()

  function load(file) {
    if (pending.has(file)) return pending.get(file)
    const promise = new Promise((resolve, reject) => {
      const script = document.createElement('script')
      script.src = files[file]
      const fail = (isGone = false) => {
        pending.delete(file) // allows a retry
        script.remove()
        reject(Object.assign(new Error(`${files[file]} did not arrive.`), { isGone }))
      }
      // Dead connections report no error. The timeout lets the user retry.
      const timeout = setTimeout(fail, 30000)
      script.onload = () => {
        clearTimeout(timeout)
        resolve()
      }
      script.onerror = async () => {
        // If a new deployment has removed the file, only a reload helps.
        const response = await fetch(script.src, { method: 'HEAD' }).catch(() => null)
        clearTimeout(timeout)
        fail(response?.status === 404)
      }
      document.head.append(script)
    })
    pending.set(file, promise)
    return promise
  }

  module.exports = async (id) => {
    await Promise.all(needs[id].map(load))
    return require.importAll(id)
  }
}

/**
 * Returns the files of the browser build in the format of the bundler. `special` has the paths of
 * modules that this treats differently: the English texts, the implementation of `import()`, and
 * the module that runs before the other files have loaded.
 */
exports.codeFiles = (entry, special, scripts, graph, options, runFirst) => {
  const idOf = options.createModuleId
  const [firstTexts, laterTexts] = splitTexts(special.english, entry, graph.dependencies)
  const moduleOf = (factory) => ({
    dependencies: new Map(),
    output: [{ type: 'js/module', data: { code: `__d(${factory});` } }],
  })
  const modules = new Map(graph.dependencies)
    .set(special.english, moduleOf(`function(g,r,i,a,m,e){e.en=${escaped(firstTexts)}}`))
    .set(special.importCode, moduleOf(importCode))
  const define = (path) => {
    const module = modules.get(path)
    const ids = [...module.dependencies.values()].map((d) => d.absolutePath && idOf(d.absolutePath))
    const code = codeOf(module)
    const factory = code.slice(code.indexOf('(') + 1, code.lastIndexOf(')'))
    // Browsers compile functions in parentheses while loading the file instead of at the first
    // call.
    return `__d((${factory}),${idOf(path)},${JSON.stringify(ids)});`
  }
  const file = (path, lines, isAsync = true) => {
    const source = lines.join('\n')
    const hash = createHash('md5').update(source).digest('hex')
    const filename = `_expo/static/js/web/${basename(path, extname(path))}-${hash}.js`
    const metadata = { isAsync, requires: [], modulePaths: [], paths: {} }
    return { type: 'js', originFilename: path, filename, metadata, source }
  }

  const start = withStaticImports(entry, modules)
  const { files, needs } = splitChunks(start, modules)
  const chunks = new Map([...files].map(([name, paths]) => [name, file(name, paths.map(define))]))
  // The other chunks can use any text, so each of them needs all texts.
  const texts = `Object.assign(__r(${idOf(special.english)}).en,${escaped(laterTexts)});`
  chunks.set('texts', file('texts', [texts]))
  const names = [...chunks.keys()]
  const table = {
    files: names.map((name) => `/${chunks.get(name).filename}`),
    needs: Object.fromEntries(
      [...needs].map(([path, needed]) => [
        idOf(path),
        ['texts', ...needed].map((name) => names.indexOf(name)),
      ]),
    ),
  }
  const headModules = withStaticImports(special.headStart, modules)
  const headLines = [
    ...scripts.map(codeOf),
    ...[...headModules].map(define),
    `__r(${idOf(special.headStart)});`,
  ]
  const rest = [...start].filter((path) => !headModules.has(path))
  const isLibrary = (path) => path.includes('/node_modules/')
  const run = [...runFirst, entry].filter((path) => start.has(path))
  const app = [
    `globalThis.codeFiles=${JSON.stringify(table)};`,
    ...rest.filter((path) => !isLibrary(path)).map(define),
    // In a separate task, so that responses from the browser's storage are processed first. The
    // module in the head has requested them.
    `setTimeout(()=>{${run.map((path) => `__r(${idOf(path)});`).join('')}});`,
  ]
  return [
    file('head', headLines, false),
    ...splitLines(rest.filter(isLibrary).map(define)).map((lines) =>
      file('libraries', lines, false),
    ),
    file('app', app, false),
    ...chunks.values(),
  ]
}
