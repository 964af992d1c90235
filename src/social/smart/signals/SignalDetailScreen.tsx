/*
 * Connects one signal's requests to the shared discussion hook and view. useDiscussion holds the
 * signal, so a like on the card goes through useSignalActions back to it. After a report the
 * screen closes.
 */
import { Radar, type RadarSignal } from '../../../api/social'
import { useT } from '../../../i18n/i18n'
import { useParams } from '../../../navigation/useParams'
import { useStack } from '../../../navigation/useStack'
import { Discussion, useDiscussion } from '../../kit/Discussion'
import { SignalCard } from './SignalCard'
import { useSignalActions } from './useSignalActions'

/** The screen of a tracked trade with its comments. */
export function SignalDetailScreen() {
  const t = useT()
  const { goBack } = useStack()
  // Converted since a route param can arrive as text.
  const id = Number(useParams('SignalDetail').id)
  // The card needs showLike; the rest is what Discussion takes.
  const { showLike, ...discussion } = useDiscussion<RadarSignal>(`signal ${id}`, {
    read: () => Radar.signal(id).then(({ signal, comments }) => ({ item: signal, comments })),
    send: (text, clientId) => Radar.comment(id, text, clientId),
  })
  const { actionsOn, sheets } = useSignalActions({
    // The id is dropped, as there is just one signal here.
    showLike: (_, liked) => showLike(liked),
    onReported: goBack,
  })
  return (
    <>
      <Discussion
        {...discussion}
        title={t('信号详情')}
        missing={t('信号不存在或已过期')}
        card={(signal, writeComment) => (
          <SignalCard item={signal} onComment={writeComment} {...actionsOn(signal)} />
        )}
      />
      {sheets}
    </>
  )
}
