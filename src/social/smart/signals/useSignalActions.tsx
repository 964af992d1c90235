/*
 * Builds the handlers of a signal's card and the sheets they open. A screen calls the hook once
 * and then actionsOn for each signal. The sheets are shared, so a handler names its signal when it
 * opens one. Likes go back to the screen, which holds the signals.
 */
import { requireLogin } from '../../../account/requireLogin'
import type { RadarSignal } from '../../../api/social'
import { useT } from '../../../i18n/i18n'
import { useStack } from '../../../navigation/useStack'
import { usePerpSheet } from '../../../trade/perp/usePerpSheet'
import { narrateText, tradeAction, tradeOf } from '../../kit/describeTrade'
import { useModeration } from '../../kit/useModeration'
import { useTokenLink } from '../../kit/useTokenLink'

type Options = {
  /** Updates the like of a signal. */
  showLike: (signalId: number, liked: boolean) => void
  onReported?: () => void
}

/**
 * Derived from actionsOn, so a handler added there becomes a prop of SignalCard too.
 */
export type SignalActions = ReturnType<ReturnType<typeof useSignalActions>['actionsOn']>

/** The actions of a signal's card. The screen has to render `sheets` once. */
export function useSignalActions({ showLike, onReported }: Options) {
  const t = useT()
  const { navigate } = useStack()
  const { openMore, sheets } = useModeration({ onReported })
  const { openContract, perpSheet } = usePerpSheet()
  const linkTo = useTokenLink()

  function repost(signal: RadarSignal) {
    // The composer opens only if this returns true.
    if (!requireLogin()) return
    const { id, symbol, tokenKey, trader } = signal
    const author = trader?.socialDisplay || trader?.display
    const text = narrateText(tradeOf(signal), t)
    // The preview and the snapshot carry the same author and text under different names, so a
    // change to one usually belongs in both.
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
    const { id, symbol, tokenKey, category } = signal
    const openPerp = () => void openContract(tokenKey, symbol, tradeAction(signal).side)
    // showLike is bound to the id, so the card passes just the new state. Outside 'perp'
    // onOpenContract is undefined, which hides its button on the card.
    return {
      showLike: (liked: boolean) => showLike(id, liked),
      onRepost: () => repost(signal),
      onMore: () => openMore({ kind: 'signal', id }),
      onOpenContract: category === 'perp' ? openPerp : undefined,
      onToken: linkTo({ ...signal, hint: category }),
    }
  }

  return {
    actionsOn,
    sheets: (
      <>
        {sheets}
        {perpSheet}
      </>
    ),
  }
}
