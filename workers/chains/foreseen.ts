import type { Right, Sum } from './terms'

type Thing = {
  decimals?: number
  /** The number of a collectible; "all" for a whole collection. Each counts as one unit. */
  piece?: string
}

/** What a transaction that somebody else built would do to the wallet. */
export type Foreseen = {
  /** What comes, or with a minus goes. */
  changes: (Sum & Thing)[]
  /** What others may take from now on, and could not before. */
  rights?: (Right & Thing)[]
  /** Who else gets something. */
  recipients: string[]
  /** What is worse than a payment, as Chinese source texts. */
  risks: string[]
}

/** Of a trial run that fails. It tells nothing: a site could have it fail only until it is signed. */
export const failedTrial: Foreseen = {
  changes: [],
  recipients: [],
  risks: ['试运行没有通过,无法预先看到这笔交易会动用什么'],
}

export const GIVES_OBJECTS = '会转走你的 NFT 或其他物品'
export const UNFORESEEN = '无法预先看到这笔交易会动用什么'
