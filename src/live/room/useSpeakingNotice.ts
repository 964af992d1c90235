import AsyncStorage from '@react-native-async-storage/async-storage'
import { useT } from '../../i18n/i18n'
import { Alert } from '../../platform/alert'

const KEY = 'vx_live_mic_notice_v1'

/** Before the first word on this device: everybody in the room will hear it. */
export function useSpeakingNotice() {
  const t = useT()
  return async (speak: () => void) => {
    const isKnown = await AsyncStorage.getItem(KEY).catch(() => null)
    if (isKnown) return speak()
    const confirm = () => {
      AsyncStorage.setItem(KEY, '1').catch(() => {}) // Shown once more, then.
      speak()
    }
    Alert.alert(
      t('开始发言'),
      t('上麦后你的说话声会被直播间内其他人听到。请遵守社区公约、文明发言。'),
      [
        { text: t('取消'), style: 'cancel' },
        { text: t('知道了,上麦'), onPress: confirm },
      ],
    )
  }
}
