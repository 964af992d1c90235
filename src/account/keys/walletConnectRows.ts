/** What a DApp asks the user to sign, as the threshold page sums it up. */
export type WalletConnectSummary = {
  /**
   * If missing or empty, the row shows "dApp" instead.
   */
  dapp?: string
  chain?: string
  method?: string
  message?: { text?: string; hex?: string }
  primaryType?: string
  permit2?: boolean
  token?: string
  spender?: string
  amount?: string
  tx?: {
    to?: string
    kind?: 'native_transfer' | 'erc20_transfer' | 'erc20_approve' | 'contract_call'
    valueWei?: string
    recipient?: string
    amount?: string
    spender?: string
    unlimited?: boolean
    selector?: string
    dataLen?: number
  }
  note?: string
  headline?: string
}

export type Row = { label: string; value: string; warning?: boolean }

/**
 * Translation keys for the request types. A method without an entry is shown by its own name.
 */
const METHODS: Record<string, string> = {
  personal_sign: '消息签名',
  eth_sign: '消息签名',
  eth_signTypedData: '授权',
  eth_signTypedData_v1: '授权',
  eth_signTypedData_v3: '授权',
  eth_signTypedData_v4: '授权',
  eth_sendTransaction: '发送交易',
  eth_signTransaction: '交易签名(不广播)',
}

/**
 * Only null and undefined become empty text; a 0 stays "0".
 */
const textOf = (value: unknown) => (value == null ? '' : String(value))

/** The lines of the confirm dialog, translated by `t`. */
export function walletConnectRows(
  summary: WalletConnectSummary,
  t: (text: string) => string,
): Row[] {
  const rows: Row[] = []
  // Translates only the label. Values that need it must go through t before.
  const add = (label: string, value: unknown, warning = false) =>
    rows.push({ label: t(label), value: textOf(value), warning })

  const { method, message, tx } = summary
  rows.push({ label: 'dApp', value: textOf(summary.dapp) || 'dApp' })
  add('链', summary.chain)
  // Without the check for own keys, a method named "toString" would find an inherited function
  // instead of text.
  const known = method && Object.hasOwn(METHODS, method) ? METHODS[method] : undefined
  add('请求类型', known ? t(known) : method)
  // An empty text is still shown as such; hex steps in only if text is missing.
  if (message) add('消息', message.text ?? message.hex)

  // Matches all versions of the method. For other methods the permit fields give no rows.
  if (textOf(method).includes('TypedData')) {
    if (summary.primaryType) add('类型', summary.primaryType)
    if (summary.permit2) add('Permit2 授权', t('是'), true)
    if (summary.token) add('代币', summary.token)
    if (summary.spender) add('授权给 (spender)', summary.spender, true)
    // An amount of "0" keeps its row; only a missing or empty one has none.
    if (textOf(summary.amount)) add('额度', summary.amount)
  }

  if (tx) {
    add('合约 / 收款', tx.to)
    const movesCoins = tx.valueWei != null && textOf(tx.valueWei) !== '0'
    // Coins sent along with a token transfer, approval or contract call must be visible too.
    // Without any, only a native transfer has this row.
    if (tx.kind === 'native_transfer' || movesCoins) add('金额 (wei)', tx.valueWei || '0')
    if (tx.kind === 'erc20_transfer') {
      add('转账给', tx.recipient)
      add('数量 (raw)', tx.amount)
    }
    if (tx.kind === 'erc20_approve') {
      add('授权给 (spender)', tx.spender, true)
      // The amount is left out for an unlimited approval, so that no number suggests a limit.
      if (tx.unlimited) add('授权额度', t('无限额度(高危)'), true)
      else add('授权额度', tx.amount)
    }
    if (tx.kind === 'contract_call') {
      const bytes = `${tx.dataLen ?? 0}${t(' 字节')}`
      add('调用', `${t('合约调用 ')}${textOf(tx.selector)} (${bytes})`)
    }
  }

  if (summary.note === 'sign-only') add('说明', t('仅签名,不广播'))
  return rows
}
