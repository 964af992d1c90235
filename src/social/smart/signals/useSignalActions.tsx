import type { ReactNode } from 'react'
import { requireLogin } from '../../../account/requireLogin'
import { Radar, type RadarSignal } from '../../../api/social'
import { tokenDetailTarget } from '../../../chains/tokenKeys'
import { useStack } from '../../../navigation/useStack'
import { usePerpSheet } from '../../../trade/perp/usePerpSheet'
import { deedOf, plainText, tellSignal } from '../../kit/tellTrade'
import { useLang } from '../../kit/useLang'
import { useModeration } from '../../kit/useModeration'
import { useToggle } from '../useToggle'

type Options = {
  /** Shows a signal as liked, or no longer. */
  showLike: (signalId: number, liked: boolean) => void
  onReported?: () => void
}

/** What can be done from a signal's card. The screen draws `sheets` once. */
export function useSignalActions({ showLike, onReported }: Options) {
  const lang = useLang()
  const { navigate } = useStack()
  const { openMore, sheets } = useModeration({ onReported })
  const { openContract, perpSheet } = usePerpSheet()
  const like = useToggle(showLike, Radar.like)

  function repost(signal: RadarSignal) {
    if (!requireLogin()) return
    const { id, symbol, tokenKey, trader } = signal
    const author = trader?.socialDisplay || trader?.display
    const text = plainText(tellSignal(signal, lang))
    navigate('Compose', {
      repost: {
        kind: 'signal',
        id,
        preview: { kind: 'signal', ref: id, symbol, author, text },
        snapshot: { symbol, tokenKey, quoteAuthor: author, quoteText: text },
      },
    })
  }

  function actionsOn(signal: RadarSignal) {
    const { id, symbol, tokenKey, chain, category, liked } = signal
    const token = tokenDetailTarget(tokenKey, symbol, { chain, hint: category })
    return {
      onLike: () => like.change(id, !liked),
      onRepost: () => repost(signal),
      onMore: () => openMore({ kind: 'signal', id }),
      onOpenContract:
        category === 'perp'
          ? () => void openContract(tokenKey, symbol, deedOf(signal).side)
          : undefined,
      onToken: token ? () => navigate('TokenDetail', token) : undefined,
    }
  }

  const allSheets: ReactNode = (
    <>
      {sheets}
      {perpSheet}
    </>
  )
  return { actionsOn, sheets: allSheets }
}
