// In a browser, the app waits for this event before it provides the token. On phones, the token already
// exists.
window.frameElement?.dispatchEvent(new Event('pagestart'))

/**
 * The options come from the URL's fragment, for example `#lang=en&code=2027-05`.
 */
const options = new URLSearchParams(location.hash.slice(1))
const lang = options.get('lang') ?? 'en'
const { default: texts } = await import(`/airdrop/texts.js?lang=${encodeURIComponent(lang)}`)

let token = window.__VX_AIRDROP_TOKEN__
// On Android, the token may arrive after the page has loaded.
if (!token) {
  // The setter stores the token in the module's variable and loads again, which replaces the
  // sign-in button with the join button or the points.
  Object.defineProperty(window, '__VX_AIRDROP_TOKEN__', {
    set(newToken) {
      token = newToken
      load()
    },
  })
}
const seasons = '/api/consumer/v1/consumer/airdrop/seasons'

const tellApp = (message) => window.ReactNativeWebView?.postMessage(JSON.stringify(message))
const openInApp = (route) => () => tellApp({ type: 'nav', route })

/**
 * Without a token, the request goes out anonymously and the seasons come back without `me`. The
 * language header decides the language of their titles.
 */
async function callApi(method, path = '') {
  const headers = { 'accept-language': lang }
  if (token) headers.authorization = `Bearer ${token}`
  const response = await fetch(seasons + path, { method, headers })
  if (!response.ok) throw new Error(`status ${response.status}`)
  return response.json()
}

function element(tag, text, onClick) {
  // `textContent` keeps markup in a text from being parsed.
  const created = document.createElement(tag)
  created.textContent = text
  if (onClick) created.addEventListener('click', onClick)
  return created
}

const link = (text, href) => Object.assign(element('a', text), { href })

const main = document.querySelector('main')

/** Returns the action for a season: join, sign in, or see the points. */
function actionFor(season) {
  // The phase is checked first, so participants of an ended season see that it ended, not their
  // points.
  if (season.phase !== 'ongoing') return element('p', texts[season.phase])
  if (season.me) return element('strong', texts.points.replace('{n}', season.me.points))
  if (token) return element('button', texts.join, () => join(season))
  return element('button', texts.signIn, ({ target }) => {
    tellApp({ type: 'login' })
    target.replaceWith(element('p', texts.reopen))
  })
}

function show(season) {
  const pool = `${season.poolAmount.toLocaleString('en-US')} ${season.poolToken}`
  main.replaceChildren(
    element('h1', season.title),
    element('small', texts.pool),
    element('output', pool),
    element('p', texts.people.replace('{n}', season.participants)),
    element('p', texts.rule),
    actionFor(season),
  )
}

function showFailure(retry) {
  main.replaceChildren(element('p', texts.failed), element('button', texts.retry, retry))
}

/**
 * The answer to joining is the updated season, so it can be drawn without another request. After a
 * failure, the retry button reloads the seasons and doesn't join again.
 */
const join = (season) =>
  callApi('POST', `/${encodeURIComponent(season.code)}/join`).then(show, () => showFailure(load))

async function load() {
  try {
    // The service lists the current month first, so `list[0]` is the ongoing season when the
    // requested code is absent or not in the list.
    const { list } = await callApi('GET')
    show(list.find(({ code }) => code === options.get('code')) ?? list[0])
  } catch {
    showFailure(load)
  }
}

// `zht` is the app's own code, and `lang` needs the standard tag `zh-Hant`.
Object.assign(document.documentElement, {
  lang: lang === 'zht' ? 'zh-Hant' : lang,
  dir: texts.isRTL ? 'rtl' : 'ltr',
})
document.querySelector('header').append(element('button', texts.home, openInApp('Home')))
document.querySelector('nav').append(
  element('button', texts.invite, openInApp('Invite')),
  // On the origin for DApps, so the app opens it in the DApp browser.
  link(texts.playground, `//127.0.0.1:${location.port}/dapps/sample`),
  link(texts.terms, '/terms'),
)
load()
