/*
 * Builds the HTML in which a user declares group membership or an X follow. The exported functions
 * pick the language, escape outside values and hand the assembled body to the shared page frame.
 * On the join and follow pages, a click merges the button's JSON with the typed handle, posts it
 * and shows the result in the output element.
 */
import { plainPage } from '../../pages/plainPage'

// texts off: the pages are written in both languages
const escaped = (text: string) =>
  text.replace(/[&<>"']/g, (character) => `&#${character.charCodeAt(0)};`)

/** Sends the user's declaration. The values are passed as data attributes, never as code. */
const script = (path: string, done: string) => `<script>
  for (const button of document.querySelectorAll('button')) button.onclick = async () => {
    const handle = document.querySelector('input')?.value.replace(/^@+/, '').trim()
    const answer = await fetch('${path}', {
      method: 'POST',
      headers: { 'content-type': 'application/json' },
      body: JSON.stringify({ handle, ...JSON.parse(button.dataset.body) }),
    })
    document.querySelector('output').textContent = answer.ok ? '${done}' : 'X ' + answer.status
  }
</script>`

/**
 * The JSON sits in a double-quoted attribute, so its quotes must be escaped: {"target":"a"}
 * becomes {&#34;target&#34;:&#34;a&#34;}, which the browser decodes before the script parses it.
 * The label goes in unescaped and has to be fixed text.
 */
const button = (label: string, body: object) =>
  `<button data-body="${escaped(JSON.stringify(body))}">${label}</button>`

/**
 * Title and body are passed on as they come, so callers escape outside values first.
 */
const page = (isChinese: boolean, title: string, body: string) =>
  plainPage(isChinese ? 'zh' : 'en', title, body)

const standIn = (isChinese: boolean, site: string) =>
  isChinese
    ? `<p>这不是 ${site}。本地服务无法向 ${site} 核实,因此由你自己确认。</p>`
    : `<p>This is not ${site}. The local service cannot ask ${site}, so it takes your word for it.</p>`

export const groupPage = (isChinese: boolean, group: string) =>
  page(
    isChinese,
    escaped(group),
    standIn(isChinese, 'Telegram') +
      (isChinese
        ? '<p>在本机无需加入群。</p>'
        : '<p>There is nothing to join on this machine.</p>'),
  )

export function joinPage(isChinese: boolean, groups: string[], token: string) {
  const list = `<ul>${groups.map((group) => `<li>${escaped(group)}</li>`).join('')}</ul>`
  // The last text ends up inside a single-quoted string of the script, so an apostrophe in it
  // would break the page.
  const [title, joined, missing, done] = isChinese
    ? ['你加入这些群了吗?', '已加入', '未加入', '已记录,请回到 App。']
    : ['Did you join these groups?', 'I joined', 'I did not', 'Noted. Go back to the app.']
  // Both buttons carry the token alone, so one answer covers the whole list of groups. Without an
  // input on the page, handle is undefined and JSON.stringify drops it.
  const buttons = `${button(joined, { token, joined: true })} ${button(missing, { token, joined: false })}`
  return page(
    isChinese,
    title,
    `${standIn(isChinese, 'Telegram')}${list}<p>${buttons}</p><output></output>${script('/social/telegram', done)}`,
  )
}

export function followPage(isChinese: boolean, target: string) {
  const [label, follow, done] = isChinese
    ? ['你的 X 用户名', '关注', '已关注,请回到 App。']
    : ['Your X username', 'Follow', 'Following. Go back to the app.']
  return page(
    isChinese,
    `@${escaped(target)}`,
    `${standIn(isChinese, 'X')}<p><label>${label} <input></label> ${button(follow, { target })}</p><output></output>${script('/social/x', done)}`,
  )
}
// texts on
