// In a browser the app waits for this sign to hand over its bridge. On phones it has done so already.
window.frameElement?.dispatchEvent(new Event('pagestart'))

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
const options = new URLSearchParams(location.hash.slice(1))
const isChinese = options.get('lang')?.startsWith('zh') ?? false
const seasons = '/api/consumer/v1/consumer/airdrop/seasons'

const texts = {
  en: {
    home: 'Back to the app',
    invite: 'Invite friends',
    playground: 'Try a DApp',
    terms: 'Terms',
    pool: 'Reward pool',
    rule: 'Taking part earns one point, each friend who signs up during the season one more. The pool is shared by points.',
    people: (n) => (n === 1 ? '1 person takes part' : `${n} people take part`),
    join: 'Take part',
    points: (n) => (n === 1 ? 'You take part with 1 point' : `You take part with ${n} points`),
    signIn: 'Sign in to take part',
    reopen: 'Signed in? Open this page again to take part.',
    upcoming: 'This season has not started yet.',
    ended: 'This season has ended.',
    failed: 'That did not work. Check your connection and try again.',
    retry: 'Try again',
  },
  zh: {
    home: '返回应用',
    invite: '邀请好友',
    playground: '试试 DApp',
    terms: '服务条款',
    pool: '奖池',
    rule: '参与得 1 分,活动期间每有一位好友注册再得 1 分。奖池按积分瓜分。',
    people: (n) => `${n} 人参与`,
    join: '立即参与',
    points: (n) => `已参与,当前 ${n} 分`,
    signIn: '登录后参与',
    reopen: '已登录?重新打开本页即可参与。',
    upcoming: '本期活动尚未开始。',
    ended: '本期活动已结束。',
    failed: '操作未成功,请检查网络后重试。',
    retry: '重试',
  },
}[isChinese ? 'zh' : 'en']

const tellApp = (message) => window.ReactNativeWebView?.postMessage(JSON.stringify(message))
const openInApp = (route) => () => tellApp({ type: 'nav', route })

async function ask(method, path = '') {
  const headers = { 'accept-language': isChinese ? 'zh' : 'en' }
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
  if (season.me) return element('strong', texts.points(season.me.points))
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
    element('p', texts.people(season.participants)),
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

document.documentElement.lang = isChinese ? 'zh' : 'en'
document.querySelector('header').append(element('button', texts.home, openInApp('Home')))
document.querySelector('nav').append(
  element('button', texts.invite, openInApp('Invite')),
  // Lies on the host of DApps, so the app opens it in its browser.
  link(texts.playground, `//127.0.0.1:${location.port}/dapps/sample`),
  link(texts.terms, '/terms'),
)
load()
