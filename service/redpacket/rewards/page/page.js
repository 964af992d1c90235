// In a browser the app waits for this sign to hand over its bridge. On phones it has done so already.
window.frameElement?.dispatchEvent(new Event('pagestart'))

const options = new URLSearchParams(location.hash.slice(1))
const lang = options.get('lang') ?? 'en'
const { default: texts } = await import(`/airdrop/texts.js?lang=${encodeURIComponent(lang)}`)

let token = window.__VX_AIRDROP_TOKEN__
// An Android phone may hand it over only when the page has loaded.
if (!token) {
  Object.defineProperty(window, '__VX_AIRDROP_TOKEN__', {
    set(late) {
      token = late
      load()
    },
  })
}
const seasons = '/api/consumer/v1/consumer/airdrop/seasons'

const tellApp = (message) => window.ReactNativeWebView?.postMessage(JSON.stringify(message))
const openInApp = (route) => () => tellApp({ type: 'nav', route })

async function ask(method, path = '') {
  const headers = { 'accept-language': lang }
  if (token) headers.authorization = `Bearer ${token}`
  const answer = await fetch(seasons + path, { method, headers })
  if (!answer.ok) throw new Error(`status ${answer.status}`)
  return answer.json()
}

function element(tag, text, onClick) {
  const made = document.createElement(tag)
  made.textContent = text
  if (onClick) made.addEventListener('click', onClick)
  return made
}

const link = (text, href) => Object.assign(element('a', text), { href })

const place = document.querySelector('main')

/** What the visitor can do about the season. */
function part(season) {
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
  place.replaceChildren(
    element('h1', season.title),
    element('small', texts.pool),
    element('output', pool),
    element('p', texts.people.replace('{n}', season.participants)),
    element('p', texts.rule),
    part(season),
  )
}

function showFailure(retry) {
  place.replaceChildren(element('p', texts.failed), element('button', texts.retry, retry))
}

const join = (season) =>
  ask('POST', `/${encodeURIComponent(season.code)}/join`).then(show, () => showFailure(load))

async function load() {
  try {
    const { list } = await ask('GET')
    show(list.find(({ code }) => code === options.get('code')) ?? list[0])
  } catch {
    showFailure(load)
  }
}

Object.assign(document.documentElement, {
  lang: lang === 'zht' ? 'zh-Hant' : lang,
  dir: texts.isRTL ? 'rtl' : 'ltr',
})
document.querySelector('header').append(element('button', texts.home, openInApp('Home')))
document.querySelector('nav').append(
  element('button', texts.invite, openInApp('Invite')),
  // Lies on the host of DApps, so the app opens it in its browser.
  link(texts.playground, `//127.0.0.1:${location.port}/dapps/sample`),
  link(texts.terms, '/terms'),
)
load()
