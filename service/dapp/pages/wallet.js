// A browser lets the app put no scripts into a page of another site, as it does on phones. A page that
// loads this file first runs what the app sends instead, and gets the same wallets.
;(() => {
  const { origin: service, port } = new URL(document.currentScript.src)
  const app = `http://localhost:${port}`
  if (parent === window) return // opened outside of the app: there is no wallet

  const tell = (zelvian, said) => parent.postMessage({ zelvian, ...said }, app)

  window.ReactNativeWebView = { postMessage: (text) => tell('message', { text }) }

  addEventListener('message', ({ source, origin, data }) => {
    if (source !== parent || origin !== app) return
    if (data?.zelvian === 'ask') return tell('here')
    if (data?.zelvian !== 'run') return
    const script = document.createElement('script')
    script.textContent = data.script
    document.documentElement.append(script)
    script.remove()
  })

  // New windows become tabs of the app.
  window.open = (url) => {
    tell('window', { url: new URL(url, location.href).href })
    return null
  }
  addEventListener('click', (event) => {
    const link = event.target.closest?.('a[target="_blank"]')
    if (!link) return
    event.preventDefault()
    window.open(link.href)
  })

  const name = crypto.randomUUID()
  tell('opened', { url: location.href, name })
  // The page's own scripts wait for this one, and find the wallet in place.
  if (document.readyState === 'loading') {
    document.write(`<script src="${service}/dapps/first/${name}"></script>`)
  }
})()
