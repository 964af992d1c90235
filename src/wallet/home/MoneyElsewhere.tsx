import { useFocusEffect } from '@react-navigation/native'
import { useCallback, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { fetchPlaces, moneyPlaces } from '../../account/moneyPlaces'
import { useSession } from '../../account/session'
import { accountFunds } from '../../account/settings/accountFunds'
import type { HeldAt } from '../../api/account'
import { formatDollars } from '../../format/figures'
import { fmtT, useT } from '../../i18n/i18n'
import { Icon } from '../../ui/Icon'
import { OneLine } from '../../ui/Text'
import { Touch } from '../../ui/Touch'
import { color, inRow } from '../../ui/theme'

/** Smaller amounts aren't shown. */
const MIN_USD = 0.01

/** Shows money outside of the active wallet, which the total doesn't include. */
export function MoneyElsewhere() {
  'use no memo' // the compiler would remove `totalUsd`, whose change triggers a reload
  const t = useT()
  const userId = useSession(({ user }) => user?.id)
  const totalUsd = useSession((session) => session.totalUsd)
  const otherWalletsUsd = useSession(({ wallet, wallets }) => {
    const valued = wallets.map((wallet) => ({ ...wallet, totalUsd: wallet.totalUsd ?? 0 }))
    // Other wallets can share addresses with the active one. Their money is already in the total.
    const activeUsd = accountFunds(valued.filter(({ id }) => id === wallet?.id)) ?? 0
    return (accountFunds(valued) ?? 0) - activeUsd
  })
  const [answer, setAnswer] = useState<{ userId?: number; places: HeldAt[] }>()

  const load = useCallback(() => {
    if (userId === undefined) return
    fetchPlaces().then(
      (places) =>
        setAnswer((before) => {
          // Keeps the last value if a place can't be reached.
          const known = before?.userId === userId ? before.places : []
          const latestUsd = ({ place, usd }: HeldAt) =>
            usd ?? known.find((entry) => entry.place === place)?.usd ?? null
          return { userId, places: places.map((entry) => ({ ...entry, usd: latestUsd(entry) })) }
        }),
      () => {}, // keep the last values
    )
    // Payments to or from these places change the total.
  }, [userId, totalUsd])
  useFocusEffect(load)

  const places = answer && answer.userId === userId ? answer.places : []
  const shown = places
    .map(({ place, usd }) => ({ place, usd: place === 'wallets' ? otherWalletsUsd : usd }))
    .filter(({ place, usd }) => moneyPlaces[place] && (usd ?? 0) >= MIN_USD)
  if (shown.length === 0) return null
  return (
    <View style={styles.places}>
      {shown.map(({ place, usd }) => (
        <Touch key={place} hitSlop={6} onPress={moneyPlaces[place].open} style={styles.place}>
          <OneLine style={styles.text}>
            {fmtT(t(moneyPlaces[place].note), { amount: formatDollars(usd) })}
          </OneLine>
          <Icon name="chevron-right" size={14} color={color.muted} />
        </Touch>
      ))}
    </View>
  )
}

const styles = StyleSheet.create({
  places: { marginTop: 12, marginHorizontal: 16 },
  place: { ...inRow, gap: 4, minHeight: 32 },
  text: { flexShrink: 1, fontSize: 13, color: color.muted },
})
