/*
 * Draws the top bar of the home tab, with buttons for the scanner, the notifications and the
 * settings. It also keeps the inbox counts fresh: it refreshes them on mount and for another user,
 * then polls every 30 seconds while visible. The bell's dot follows from these counts.
 */
import { useNavigation } from '@react-navigation/native'
import { useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useSession } from '../../account/session'
import { BRAND } from '../../i18n/brand'
import { AnyCodeScanner } from '../../links/AnyCodeScanner'
import { repeatWhileVisible } from '../../platform/repeatWhileVisible'
import { TopBar, TopBarButton } from '../../ui/TopBar'
import { color } from '../../ui/theme'
import { bellUnread, useInbox } from './useInbox'

const POLL_MS = 30_000

export function TopNav() {
  const navigation = useNavigation()
  const [scanning, setScanning] = useState(false)
  const userId = useSession((session) => session.user?.id)
  const refresh = useInbox((inbox) => inbox.refresh)
  // Both selectors return booleans, so a count going from 3 to 4 doesn't render the bar again.
  const hasUnread = useInbox((inbox) => bellUnread(inbox.unreadBy) > 0)
  // Changes only the color of the dot. Whether there is a dot depends on `hasUnread`.
  const hasSecurityAlert = useInbox((inbox) => inbox.unreadBy.security > 0)

  // Reloads the counts for another user.
  useEffect(() => {
    // The value returned below is the effect's cleanup, which ends the old polling before another
    // user's starts.
    void refresh()
    return repeatWhileVisible(refresh, POLL_MS)
  }, [refresh, userId])

  return (
    <TopBar title={BRAND.short}>
      <TopBarButton
        icon="scan"
        label="扫一扫"
        testID="top-scan"
        onPress={() => setScanning(true)}
      />
      <TopBarButton
        icon="bell"
        label="消息中心"
        testID="top-bell"
        onPress={() => navigation.navigate('Notifications')}
      >
        {hasUnread && (
          <View style={[styles.dot, hasSecurityAlert && styles.alarm]} testID="bell-dot" />
        )}
      </TopBarButton>
      <TopBarButton
        icon="gear"
        label="设置"
        testID="top-gear"
        onPress={() => navigation.navigate('Settings')}
      />
      <AnyCodeScanner visible={scanning} onClose={() => setScanning(false)} />
    </TopBar>
  )
}

const styles = StyleSheet.create({
  dot: {
    position: 'absolute',
    top: 9,
    end: 9,
    width: 8,
    height: 8,
    borderRadius: 4,
    backgroundColor: color.primaryH,
  },
  alarm: { backgroundColor: color.redInk },
})
