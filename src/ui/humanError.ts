import { fmtT, type LangCode, translate, useI18n } from '../i18n/i18n'

/** Codes of errors whose message is already translated. */
const TRANSLATED_CODES = new Set<unknown>(['NO_LOCAL_PASSKEY', 'SIGNING_REFUSED'])

const GENERIC = '操作失败,请重试'
const FAILED = '操作失败'
const hasChinese = (text: string) => /[\u4E00-\u9FFF]/.test(text)

/**
 * Maps error messages to texts for users. The first matching rule applies, so narrow rules come
 * before wide ones.
 */
const RULES: readonly (readonly [RegExp, string | ((raw: string) => string)])[] = [
  // A browser is offline, or runs a build that was replaced. Comes first, because the file name in
  // the message could match another rule.
  [
    /did not arrive|dynamically imported module|importing a module script/,
    '应用有一部分没有载入。请检查网络,刷新页面后再试。',
  ],
  [/<html|too large| 413\b/, '数据较大或网络受限,请稍后重试'],
  [/\b50[234]\b|http 5\d\d\b|bad gateway|gateway time|nginx/, '服务暂时繁忙,请稍后重试'],
  [/bandwid?th|resource insufficient|energy/, () => tronShortage()],
  [
    /lockout|生物识别已被锁定|too many attempts/,
    '多次验证失败,生物识别已被锁定;请锁屏后用设备密码解锁,再回来重试',
  ],
  [
    /bio_failed|authentication[_ ]failed|not recognized|生物识别失败|验证未通过/,
    '人脸或指纹验证未通过,请重新验证',
  ],
  [/user rejected|cancel|notallowed|取消/, '你取消了操作'],
  [
    /keyshare|key share|分片|需要恢复|请重新登录|公钥缺失|faceid_required|需 passkey|prf 解锁|未就绪|not ready|matching credential|no credentials available|no passkeys available|无已存密码或通行密钥/,
    '本设备的签名密钥未就绪:请退出后用通行密钥重新登录;若换过手机或重装过 App,请先用恢复码恢复钱包再转账',
  ],
  [
    /operationerror|operation error|bad decrypt|decryption failed|unable to decrypt|恢复码无效|恢复码不正确|恢复码错误|恢复码有误|恢复码密钥派生失败|长度不足|invalid recovery|wrong recovery/,
    '请检查恢复码是否正确,或重试。',
  ],
  [/请检查所选网络是否与地址匹配/, '请检查所选网络是否与地址匹配'],
  [
    /circuit[_ ]breaker|price_band|market_(closed|halted)|trading_halted/,
    '该合约当前触发风控或暂停开仓(价格波动过大或休市),暂时无法下单,请稍后再试或换个合约',
  ],
  [/rate_limited|rate limit|too many requests| 429\b/, '操作过于频繁,请稍后再试'],
  [/trading_disabled|kill switch/, '平台暂时关闭了合约下单,请稍后再试'],
  // Only at the start: elsewhere the text comes from a contract and can't be trusted.
  [/^insufficient sol for bridge/, bridgeShortage],
  // An earlier payment is pending or was just confirmed.
  [
    /underpriced|nonce too low|mempool-conflict|missingorspent|not available for consumption|reserved for another transaction/,
    '上一笔还在等待上链,请先查看交易记录',
  ],
  [
    /fee too low|relay fee|less than block base fee|max fee per gas/,
    '网络费涨了。请核对新的网络费,再确认一次。',
  ],
  [/slippage exceeded/, '价格波动超过滑点,调高滑点或重新报价后重试'],
  [/simulation failed/, '交易模拟未通过(可能金额过小、余额不足或路由暂不可用),换个金额或稍后再试'],
  [/expire|tapos|blockhash not found/, '交易已过期,请重新报价后重试'],
  [/sigerror|signature/, '签名校验失败,请重试'],
  [
    /balance is not sufficient|insufficient(?! allowance)|余额|exceeds balance|gas required exceeds/,
    '余额不足,或不够支付网络手续费',
  ],
  [/allowance|approve/, '代币授权没完成,请重试'],
  [/slippage|滑点|price impact/, '价格波动超过滑点,调高滑点后重试'],
  [/暂无行情数据源/, '该链暂无行情数据源'],
  [/route|liquidity|路由|no path/, '当前没有可用路由,换个金额或币种试试'],
  [/execution reverted/, '对方的合约不接受这笔交易,没有发出'],
  [/timeout|超时|abort/, '网络超时,请重试'],
  [/contract_validate/, '交易校验失败,请检查收款地址与余额'],
  [/network|fetch|failed to|request failed/, '网络异常,请检查网络后重试'],
]

/** The fee of a token transfer on Tron to an address that doesn't hold the token yet. */
const MAX_TRX = 14

function tronShortage(fee = MAX_TRX): string {
  const { lang } = useI18n.getState()
  const text =
    'TRON 账户手续费资源不足:发送 USDT 等代币需要该地址有少量 TRX(约 {n} TRX)来支付带宽/能量。请先往该 TRON 地址转入一点 TRX 再试。'
  return fmtT(translate(lang, text), { n: Math.ceil(fee) })
}

/** The text after the first colon contains the missing amount. */
function bridgeShortage(raw: string): string {
  const detail = /[:：]([\s\S]*)/.exec(raw)?.[1]?.trim()
  return detail
    ? `SOL ${detail}`
    : 'SOL 余额不足以完成跨链(含网络费与桥接临时账户租金),请减少金额或向该 Solana 地址充值后重试'
}

function classify(raw: string): string {
  const lower = raw.toLowerCase()
  const sentence = RULES.find(([pattern]) => pattern.test(lower))?.[1]
  if (sentence) return typeof sentence === 'string' ? sentence : sentence(raw)
  // The service's own Chinese messages are meant for users.
  return hasChinese(raw) && raw.length <= 100 && !/[<{]|http/.test(lower) ? raw : GENERIC
}

/** Returns the message of any error value, including nested ones in a response. */
function extractMsg(err: unknown, depth = 0): string {
  if (err === null || err === undefined) return ''
  if (typeof err !== 'object') return String(err)

  const fields = err as Record<string, unknown>
  const { message } = fields
  if (typeof message === 'string' && message && message !== '[object Object]') return message
  for (const name of ['detail', 'error', 'reason', 'msg', 'description']) {
    const value = fields[name]
    if (typeof value === 'string' && value.trim()) return value.trim()
    // An error may contain itself.
    if (typeof value === 'object' && value && depth < 8) {
      const nested = extractMsg(value, depth + 1)
      if (nested) return nested
    }
  }
  try {
    const json = JSON.stringify(err)
    return json && json !== '{}' ? json.slice(0, 200) : ''
  } catch {
    return ''
  }
}

/** Translates a message that is meant for users, such as one from the service. */
export function localizeMsg(text: string, lang: LangCode = useI18n.getState().lang): string {
  const shown = translate(lang, text)
  if (lang !== 'en' || !hasChinese(shown)) return shown
  // "Label: detail", where only the label is known.
  const [, label, detail] = /^([^:：]{1,40})[:：]\s*([\s\S]*)$/.exec(shown) ?? []
  if (label === undefined || detail === undefined) return shown
  const englishLabel = translate('en', label.trim())
  if (hasChinese(englishLabel) || hasChinese(detail)) return shown
  return detail ? `${englishLabel}: ${detail}` : englishLabel
}

/** Returns the text to show for an error of any type. */
export function humanError(err: unknown): string {
  const { lang } = useI18n.getState()
  const {
    code,
    message,
    facts = {},
  } = Object(err) as {
    code?: unknown
    message?: unknown
    facts?: { fee?: number; coin?: string }
  }
  if (TRANSLATED_CODES.has(code) && typeof message === 'string' && message) return message

  // "Try again" could pay twice.
  if (code === 'PAYMENT_UNCERTAIN') {
    return translate(lang, '没有收到节点的答复,请先查看交易记录,再决定是否重试')
  }

  const raw = extractMsg(err)
  // Texts of the translation tables are shown unchanged, even if they match a rule.
  if (hasChinese(raw) && translate('en', raw) !== raw) return translate(lang, raw)
  const feeCoin = facts.coin ?? /本链\s*(.+?)\s*不足以支付矿工费/.exec(raw)?.[1]
  if (feeCoin === 'TRX') return tronShortage(facts.fee)
  if (feeCoin) {
    const coin = hasChinese(feeCoin) ? translate(lang, feeCoin) : feeCoin
    const text = '本链 {coin} 不足以支付矿工费,请先往该地址转入少量 {coin} 作为 gas 后再试'
    return fmtT(translate(lang, text), { coin })
  }

  const sentence = classify(raw)
  const shown = localizeMsg(sentence, lang)
  if (sentence !== GENERIC && !isUntranslated(sentence, shown, lang)) return shown

  const detail = raw.replace(/\s+/g, ' ').trim().slice(0, 160)
  if (detail) return `${translate(lang, FAILED)}: ${detail}`
  return lang === 'en' ? 'Something went wrong, please try again.' : translate(lang, GENERIC)
}

function isUntranslated(source: string, shown: string, lang: LangCode): boolean {
  if (lang === 'zh' || lang === 'zht') return false
  // Japanese is written with Chinese characters too.
  return lang === 'ja' ? shown === source && hasChinese(shown) : hasChinese(shown)
}
