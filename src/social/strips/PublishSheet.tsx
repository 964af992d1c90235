/*
 * Lists the things a user can create and opens the matching screen on a tap. The rows are built
 * from one constant table, so they differ only in data. Each tap goes through the same steps:
 * close the sheet, check the login where this menu has to do it, then navigate.
 */
import { useNavigation } from '@react-navigation/native'
import { StyleSheet, View } from 'react-native'
import { requireLogin } from '../../account/requireLogin'
import { useT } from '../../i18n/i18n'
import { Icon, type IconName } from '../../ui/Icon'
import { ItemRow } from '../../ui/ItemRow'
import { Sheet } from '../../ui/Sheet'
import { color, square } from '../../ui/theme'

type Entry = {
  label: string
  about: string
  icon: IconName
  screen: 'Compose' | 'CreateRoom' | 'GroupCreate' | 'NewChat'
}

/**
 * The texts are Chinese source texts, translated only when a row is rendered. `label` is also the
 * React key, so two entries must not share one.
 */
const ENTRIES: readonly Entry[] = [
  { label: '发动态', about: '分享观点或交易', icon: 'edit', screen: 'Compose' },
  { label: '开直播', about: '开一个语音房间', icon: 'radar', screen: 'CreateRoom' },
  { label: '发起群聊', about: '建一个社群', icon: 'comment', screen: 'GroupCreate' },
  { label: '加好友', about: '搜索或扫码添加', icon: 'user-plus', screen: 'NewChat' },
]

type Props = { visible: boolean; onClose: () => void }

/** The menu for creating posts, live rooms and groups. */
export function PublishSheet({ visible, onClose }: Props) {
  const t = useT()
  const navigation = useNavigation()

  function start({ screen }: Entry) {
    // Closing comes before the login check, so the sheet is gone even if the check ends the
    // function and no screen opens.
    onClose()
    // The other screens ask the user to sign in themselves.
    if (screen === 'CreateRoom' && !requireLogin()) return
    navigation.navigate(screen)
  }

  return (
    <Sheet visible={visible} onClose={onClose} title={t('发布')}>
      {ENTRIES.map((entry) => (
        <ItemRow
          key={entry.label}
          role="button"
          face={
            <View style={styles.tile}>
              <Icon name={entry.icon} size={20} color={color.primary} />
            </View>
          }
          title={t(entry.label)}
          about={t(entry.about)}
          lines={2}
          onPress={() => start(entry)}
          style={{ paddingVertical: 11 }}
        >
          <Icon name="chevron-right" size={18} color={color.muted} />
        </ItemRow>
      ))}
    </Sheet>
  )
}

const styles = StyleSheet.create({
  tile: { ...square(42), borderRadius: 12, backgroundColor: color.primaryTint },
})
