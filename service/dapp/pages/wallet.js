// Connects a page to the wallet in a browser, where the app can't inject scripts into other sites as on
// phones. Pages load this file first, which runs the scripts that the app sends.
;(() => {
  const { origin: service, port } = new URL(document.currentScript.src)
  const app = `http://localhost:${port}`
  if (parent === window) return // opened outside of the app, without a wallet

  const sendToApp = (zelvian, message) => parent.postMessage({ zelvian, ...message }, app)

  window.ReactNativeWebView = { postMessage: (text) => sendToApp('message', { text }) }

  addEventListener('message', ({ source, origin, data }) => {
    if (source !== parent || origin !== app) return
    if (data?.zelvian === 'ask') return sendToApp('here')
    if (data?.zelvian !== 'run') return
    const script = document.createElement('script')
    script.textContent = data.script
    document.documentElement.append(script)
    script.remove()
  })

  // Opens new windows as tabs in the app.
  window.open = (url) => {
    sendToApp('window', { url: new URL(url, location.href).href })
    return null
  }
  addEventListener('click', (event) => {
    const link = event.target.closest?.('a[target="_blank"]')
    if (!link) return
    event.preventDefault()
    window.open(link.href)
  })

  const name = crypto.randomUUID()
  sendToApp('opened', { url: location.href, name })
  // Loads the wallet before the page's own scripts run.
  if (document.readyState === 'loading') {
    document.write(`<script src="${service}/dapps/first/${name}"></script>`)
  }
})()
