import { useNavigation, useRoute } from '@react-navigation/native'
import { useEffect, useState } from 'react'
import { ActivityIndicator, View } from 'react-native'
import { Rp } from '../../api/redpacket'
import { useT } from '../../i18n/i18n'
import type { RouteParams } from '../../navigation/routes'
import { SpokenTitle } from '../../ui/headers'
import { Note } from '../../ui/Note'
import { S, theme } from '../../ui/theme'
import { cardPayload, type RedpacketCardPayload } from './cardPayload'
import { rpErrText } from './errorTexts'
import { RedpacketOpenSheet } from './RedpacketOpenSheet'

/** Where the link to a red packet leads. */
export function OpenByCode() {
  const t = useT()
  const navigation = useNavigation()
  const { code = '' } = (useRoute().params ?? {}) as Partial<RouteParams['RpOpenByCode']>
  const [payload, setPayload] = useState<RedpacketCardPayload | null>(null)
  const [failure, setFailure] = useState<unknown>(null)

  useEffect(() => {
    let isCurrent = true
    setPayload(null)
    setFailure(null)
    Rp.byCode(code.toUpperCase()).then(
      ({ packet }) => isCurrent && setPayload(cardPayload(packet)),
      (error) => isCurrent && setFailure(error),
    )
    return () => {
      isCurrent = false
    }
  }, [code])

  const close = () => {
    if (navigation.canGoBack()) navigation.goBack()
    else navigation.navigate('Tabs')
  }

  return (
    <View style={[S.screen, { alignItems: 'center', justifyContent: 'center', padding: 24 }]}>
      <SpokenTitle title={t('红包')} />
      {failure ? (
        <Note icon="packet" text={rpErrText(failure, t)} action={t('返回')} onPress={close} />
      ) : (
        !payload && <ActivityIndicator color={theme.color.primary} />
      )}
      <RedpacketOpenSheet visible={!!payload} payload={payload} onClose={close} />
    </View>
  )
}
