// What `import()` does in the browser build: scripts/codeFiles.cjs wrote down which files it needs.
const { files, needs } = globalThis.codeFiles
const arriving = new Map()

function load(file) {
  if (arriving.has(file)) return arriving.get(file)
  const arrival = new Promise((resolve, reject) => {
    const script = document.createElement('script')
    script.src = files[file]
    script.onload = resolve
    script.onerror = () => {
      arriving.delete(file) // the next need asks again
      script.remove()
      reject(new Error(`${files[file]} did not arrive.`))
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
