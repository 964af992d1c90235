/*
 * Loads a packet by the code in the route and shows it in the same sheet as a tapped card. Until
 * then the screen has a spinner, or the error with a way back. Closing the sheet leaves the screen
 * as well, since nothing else is on it.
 */
import { useNavigation } from '@react-navigation/native'
import { ActivityIndicator, View } from 'react-native'
import { Rp } from '../../api/redpacket'
import { useT } from '../../i18n/i18n'
import { useParams } from '../../navigation/useParams'
import { EmptyState } from '../../ui/EmptyState'
import { SpokenTitle } from '../../ui/headers'
import { LinkButton } from '../../ui/LinkButton'
import { centred, color, S } from '../../ui/theme'
import { useLoad } from '../../ui/useLoad'
import { cardPayload } from './cardPayload'
import { rpErrKey, rpErrText } from './errorTexts'
import { RedpacketOpenSheet } from './RedpacketOpenSheet'

/** The screen behind a red packet's link. */
export function OpenByCode() {
  const t = useT()
  const navigation = useNavigation()
  const { code = '' } = useParams('RpOpenByCode') ?? {}
  // The code is sent in capitals, so the case in the link doesn't matter for the request.
  const { load, retry } = useLoad(code, () => Rp.byCode(code.toUpperCase()))
  const payload = load.status === 'ready' ? cardPayload(load.answer.packet) : null

  // A link can open this screen with no other one behind it; then there is nothing to go back to,
  // and the main tabs are opened.
  const close = () => {
    if (navigation.canGoBack()) navigation.goBack()
    else navigation.navigate('Tabs')
  }

  // Retrying is offered only for errors that `rpErrKey` doesn't recognize. The payload also
  // decides whether the sheet is visible.
  return (
    <View style={[S.screen, { ...centred, padding: 24 }]}>
      <SpokenTitle title={t('红包')} />
      {load.status === 'loading' && <ActivityIndicator color={color.primary} />}
      {load.status === 'failed' && (
        <EmptyState
          icon="packet"
          text={rpErrText(load.error, t)}
          action={t('返回')}
          onPress={close}
        />
      )}
      {load.status === 'failed' && !rpErrKey(load.error) && (
        <LinkButton label={t('重试')} onPress={() => void retry()} />
      )}
      <RedpacketOpenSheet visible={!!payload} payload={payload} onClose={close} />
    </View>
  )
}
