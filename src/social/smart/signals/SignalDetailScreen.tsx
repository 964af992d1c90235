import { useRef } from 'react'
import { ScrollView, View } from 'react-native'
import { requireLogin } from '../../../account/requireLogin'
import { useT } from '../../../i18n/i18n'
import type { RouteParams } from '../../../navigation/routes'
import { useStack } from '../../../navigation/useStack'
import { SubHeader } from '../../../ui/headers'
import { LoadNote } from '../../../ui/Note'
import type { TextInputRef } from '../../../ui/TextInput'
import { S } from '../../../ui/theme'
import { CommentComposer } from '../../kit/CommentComposer'
import { CommentList } from '../../kit/CommentList'
import { useLang } from '../../kit/useLang'
import { SignalCard } from './SignalCard'
import { useSignal } from './useSignal'
import { useSignalActions } from './useSignalActions'

type Props = { route: { params: RouteParams['SignalDetail'] } }

/** One trade of a well-known trader and what users say about it. */
export function SignalDetailScreen({ route }: Props) {
  const t = useT()
  const lang = useLang()
  const { goBack } = useStack()
  const { load, retry, showLike, comment } = useSignal(Number(route.params.id))
  const { actionsOn, sheets } = useSignalActions({
    showLike: (_, liked) => showLike(liked),
    onReported: goBack,
  })
  const commentField = useRef<TextInputRef>(null)

  function content() {
    if (load.status !== 'ready') {
      return <LoadNote load={load} missing={t('信号不存在或已过期')} onRetry={retry} />
    }
    const { item: signal, comments } = load.answer
    return (
      <>
        <ScrollView
          keyboardShouldPersistTaps="handled"
          contentContainerStyle={{ paddingBottom: 24 }}
        >
          <SignalCard
            item={signal}
            lang={lang}
            onComment={() => commentField.current?.focus()}
            {...actionsOn(signal)}
          />
          <View style={{ paddingHorizontal: 16 }}>
            <CommentList comments={comments} />
          </View>
        </ScrollView>
        <CommentComposer
          about={`signal ${signal.id}`}
          inputRef={commentField}
          onSubmit={comment}
          requireLogin={requireLogin}
        />
      </>
    )
  }

  return (
    <View style={S.screen}>
      <SubHeader title={t('信号详情')} />
      {content()}
      {sheets}
    </View>
  )
}
