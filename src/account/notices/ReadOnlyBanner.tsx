/*
 * Warns that the active wallet can't send from this phone and offers to change that. The banner
 * reads the wallet from the session itself, so a screen can place it without a condition. Its
 * button passes the wallet's scheme on, which decides between importing a key and the choice of
 * scanning or entering a recovery code.
 */
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { useT } from '../../i18n/i18n'
import { Icon } from '../../ui/Icon'
import { Text } from '../../ui/Text'
import { Touch } from '../../ui/Touch'
import { TR, tc } from '../../ui/tradePalette'
import { useSession } from '../session'
import { promptEnableHere } from './promptEnableHere'

/** Without the keys on this phone, only the service confirms the wallet's addresses. */
export const UNCHECKED =
  '密钥不在这台手机上,所以它无法核对收款地址。收大额之前,请在有密钥的手机上核对一遍。'

/**
 * The note is a source text that the banner translates, so don't pass a translated one.
 */
type Props = { note?: string; style?: StyleProp<ViewStyle> }

/** Shown on screens that need the wallet's keys if they aren't on this phone, with a way to add them. */
export function ReadOnlyBanner({ note = '密钥不在这台手机上,可以收款,不能转账。', style }: Props) {
  const t = useT()
  const wallet = useSession((session) => session.wallet)
  // Only an explicit false shows the banner. Without a wallet, or with the field undefined, it
  // stays hidden. The return has to follow the hooks, which must run in the same order at each
  // render.
  if (wallet?.hasLocalShare !== false) return null

  return (
    <View style={[styles.banner, { backgroundColor: tc.warnBg }, style]}>
      <Icon name="warning" size={18} color={tc.warnText} />
      <View style={{ flex: 1, gap: 2 }}>
        <Text style={styles.title}>{t('此钱包在本机只能查看')}</Text>
        <Text style={styles.text}>{t(note)}</Text>
        <Touch
          hitSlop={8}
          onPress={() => promptEnableHere(t, wallet.scheme)}
          style={[styles.button, { borderColor: tc.warnText }]}
        >
          <Text style={styles.buttonText}>{t('在本机启用')}</Text>
        </Touch>
      </View>
    </View>
  )
}

/**
 * "flex-start" keeps the button as wide as its label instead of stretching it across the column.
 */
const styles = StyleSheet.create({
  banner: { flexDirection: 'row', gap: 10, padding: 12, borderRadius: TR.radius.card },
  title: { fontSize: 14, fontWeight: '700', color: tc.warnText },
  text: { fontSize: 12, lineHeight: 17, color: tc.warnText },
  button: {
    alignSelf: 'flex-start',
    marginTop: 8,
    borderWidth: 1,
    borderRadius: TR.radius.chip,
    paddingHorizontal: 10,
    paddingVertical: 7,
  },
  buttonText: { fontSize: 12, fontWeight: '700', color: tc.warnText },
})
