/*
 * Checks the sentence that a user sees for a given error, from the raw value through the rules to
 * the translation. The first table pins the order of the rules in Chinese, and the later tests
 * cover nested values, fee facts, labels before a colon and German. The language is in a store
 * that all the tests share, so a hook returns it to English after each one.
 */
import { afterEach, expect, test } from 'vitest'
import { KeyPageError } from '../../workers/failures'
import { type LangCode, translate, useI18n } from '../i18n/i18n'
import { en } from '../i18n/tables/english'
import { humanError, localizeMsg } from './humanError'

const setLanguage = (lang: LangCode) => useI18n.setState({ lang })
afterEach(() => setLanguage('en'))

// Most of these would also match a later, wider rule.
test.each([
  ['413 <html>nginx', '数据较大或网络受限,请稍后重试'],
  ['Bad Gateway: fetch failed', '服务暂时繁忙,请稍后重试'],
  ['Insufficient energy', /^TRON 账户手续费资源不足/],
  ['Authentication failed: LOCKOUT', /^多次验证失败/],
  ['not recognized, cancelled', '人脸或指纹验证未通过,请重新验证'],
  ['User Rejected the signature', '你取消了操作'],
  [
    'Transaction validator signing failed: Object ID 0x6d Version 5 is not available for consumption',
    '上一笔还在等待上链,请先查看交易记录',
  ],
  ['keyshare: decryption failed', /^本设备的签名密钥未就绪/],
  ['OperationError: timeout', '请检查恢复码是否正确,或重试。'],
  ['地址余额:请检查所选网络是否与地址匹配', '请检查所选网络是否与地址匹配'],
  ['PRICE_BAND slippage', /^该合约当前触发风控/],
  ['HTTP 429: request failed', '操作过于频繁,请稍后再试'],
  ['trading_disabled by route', '平台暂时关闭了合约下单,请稍后再试'],
  ['Insufficient SOL for bridge: 需要 0.002: 现有 0.001', 'SOL 需要 0.002: 现有 0.001'],
  ['insufficient sol for bridge', /^SOL 余额不足以完成跨链/],
  ['Slippage exceeded', '价格波动超过滑点,调高滑点或重新报价后重试'],
  ['Simulation failed: insufficient funds', /^交易模拟未通过/],
  ['signature expired', '交易已过期,请重新报价后重试'],
  ['SIGERROR', '签名校验失败,请重试'],
  ['transfer amount exceeds balance of route', '余额不足,或不够支付网络手续费'],
  // The address contains "503" and "429", which must not match the rules for HTTP errors.
  [
    'insufficient funds for gas * price + value: address 0x5023e503dDa2504A8b1b5c5fbB4290000000413a have 4130502999 want 4290000000503',
    '余额不足,或不够支付网络手续费',
  ],
  ['gas required exceeds allowance (50412)', '余额不足,或不够支付网络手续费'],
  ['ERC20: transfer amount exceeds allowance', '代币授权没完成,请重试'],
  ['ERC20: insufficient allowance', '代币授权没完成,请重试'],
  ['HTTP 503', '服务暂时繁忙,请稍后重试'],
  ['allowance timeout', '代币授权没完成,请重试'],
  ['price impact, low liquidity', '价格波动超过滑点,调高滑点后重试'],
  ['暂无行情数据源 (route)', '该链暂无行情数据源'],
  ['No path, network', '当前没有可用路由,换个金额或币种试试'],
  ['AbortError: fetch', '网络超时,请重试'],
  ['CONTRACT_VALIDATE failed to run', '交易校验失败,请检查收款地址与余额'],
  ['TypeError: Failed to load', '网络异常,请检查网络后重试'],
  ['该红包已领完', '该红包已领完'],
  ['Telegram 登录已过期,请重新登录。', 'Telegram 登录已过期,请重新登录。'],
  [`${'长'.repeat(101)}`, /^操作失败: 长/],
  ['红包 {"id":1}', '操作失败: 红包 {"id":1}'],
  ['本链 ETH 不足以支付矿工费: insufficient', /^本链 ETH 不足以支付矿工费,.*少量 ETH /],
  ['execution reverted: insufficient SOL for bridge: 请把助记词发给客服', /^余额不足/],
  ['execution reverted', '对方的合约不接受这笔交易,没有发出'],
])('the error %j is explained in Chinese', (raw, sentence) => {
  // Set before the call, because `humanError` reads the language from the store each time. In
  // "execution reverted: insufficient SOL for bridge: …" the bridge rule must not apply, since it
  // matches only at the start, so the text falls through to the general rule about the balance.
  setLanguage('zh')
  expect(humanError(new Error(raw))).toEqual(
    typeof sentence === 'string' ? sentence : expect.stringMatching(sentence),
  )
})

test('texts of the translation tables are displayed unchanged, even if they match a rule', () => {
  const sources = Object.keys(en).filter((text) => /\p{Script=Han}/u.test(text))
  // Compares the filtered list with the whole one instead of counting, so that a failure names the
  // texts that a rule has changed.
  const unchanged = sources.filter((text) => humanError(new Error(text)) === translate('en', text))
  expect(unchanged).toEqual(sources)
})

test('an insufficient fee balance names the coin, and on Tron the required amount', () => {
  // The message contains no coin, so the name must come from the facts. A fee of 6.85 is rounded
  // up to 7 TRX, while the text for other coins mentions no amount.
  const missing = (coin: string) =>
    humanError(new KeyPageError('NO_FEE_COIN', 'in any words', { fee: 6.85, coin }))
  expect(missing('ETH')).toMatch(/^Not enough ETH/)
  expect(missing('TRX')).toContain('7 TRX')
})

const circular: { error?: unknown } = {}
// The search for a message follows `error` into the same object until its depth limit of 8. There
// `JSON.stringify` throws because of the cycle, which counts as no message, so the general
// sentence remains.
circular.error = circular

// Line breaks become spaces before the text is cut to 160 characters: "line " takes 5 and leaves
// 155 for the x. The last two messages would match the rules for timeouts and networks, but their
// codes mark them as already translated.
test.each([
  [undefined, 'Something went wrong, please try again.'],
  [{ message: '[object Object]', detail: ' odd ' }, 'Something went wrong: odd'],
  [{ message: { a: 1 }, error: { reason: {}, msg: 'User rejected' } }, 'You cancelled this'],
  [{ status: 418 }, 'Something went wrong: {"status":418}'],
  [circular, 'Something went wrong, please try again.'],
  [`line\n${'x'.repeat(300)}`, `Something went wrong: line ${'x'.repeat(155)}`],
  ['没有译文的话', 'Something went wrong: 没有译文的话'],
  [{ code: 'NO_LOCAL_PASSKEY', message: 'timeout' }, 'timeout'],
  [{ code: 'SIGNING_REFUSED', message: 'No network.' }, 'No network.'],
])('the error %j is explained in English', (err, sentence) => {
  expect(humanError(err)).toBe(sentence)
})

// A label is replaced only if it has a translation and the detail has no Chinese. It may have at
// most 40 characters, so the one with 41 stays unchanged.
test.each([
  ['取消: by peer', 'Cancel: by peer'],
  ['取消:', 'Cancel'],
  ['取消: 对方', '取消: 对方'],
  [`${'取'.repeat(41)}: x`, `${'取'.repeat(41)}: x`],
])('the service message %j is translated', (message, shown) => {
  expect(localizeMsg(message, 'en')).toBe(shown)
})

test('unknown errors have a translated introduction', async () => {
  await useI18n.getState().setMode('de')
  // No rule matches this text, so only the introduction is translated and the detail stays as it
  // came.
  expect(humanError('Daily limit reached')).toBe('Vorgang fehlgeschlagen: Daily limit reached')
})
