import { useEffect, useState } from 'react'
import type { WalletRecord } from '../../account/sessionState'
import { type CoinPrices, Market } from '../../api/wallet'
import { CG_ID } from '../../chains/catalogue'
import { fetchTronResources, type TronResources } from '../balances/tronResources'
import { fetchTxHistory, type ListedTx } from '../records/txRecords'
import { type HoldingGroup, holdingKey } from './holdingGroups'

const RECENT = 20

/** What the detail view tells beside the balances. Answers for an earlier token are dropped. */
export function useTokenFacts(token: Pick<HoldingGroup, 'key' | 'symbol'>, wallet: WalletRecord) {
  const { key, symbol } = token
  const isVerified = key === symbol
  const [transactions, setTransactions] = useState<ListedTx[]>()
  const [price, setPrice] = useState<CoinPrices[string]>()
  const [resources, setResources] = useState<TronResources | null>(null)
  const tronAddress =
    isVerified && symbol.toUpperCase() === 'TRX' ? wallet.addresses?.TRX : undefined

  useEffect(() => {
    let current = true
    setTransactions(undefined)
    fetchTxHistory(wallet.id).then((records) => {
      // The history writes every symbol in capitals.
      const related = records.filter((tx) => holdingKey(tx).toLowerCase() === key.toLowerCase())
      if (current) setTransactions(related.slice(0, RECENT))
    })
    return () => {
      current = false
    }
  }, [key, wallet.id])

  useEffect(() => {
    const name = symbol.toUpperCase()
    const coinId = isVerified && Object.hasOwn(CG_ID, name) ? CG_ID[name] : undefined
    let current = true
    setPrice(undefined)
    if (coinId) {
      Market.prices([coinId]).then(
        (prices) => current && setPrice(prices?.[coinId]),
        () => {}, // then there is no price line
      )
    }
    return () => {
      current = false
    }
  }, [symbol, isVerified])

  useEffect(() => {
    let current = true
    setResources(null)
    if (tronAddress) {
      fetchTronResources(tronAddress).then((answer) => current && setResources(answer))
    }
    return () => {
      current = false
    }
  }, [tronAddress])

  return { transactions, price, resources }
}
