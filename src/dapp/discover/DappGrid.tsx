/*
 * Shows DApps as tiles that open the browser when tapped, each with a star for favourites. The
 * grid keeps no state: it derives from its props whether a tile is starred and has to name its
 * category. A tile navigates by itself, but a tap on its star goes to the caller with the entry's
 * id, and the star only changes once new `favourites` arrive.
 */
import { useNavigation } from '@react-navigation/native'
import { StyleSheet, View } from 'react-native'
import { fmtT, useT } from '../../i18n/i18n'
import { Icon } from '../../ui/Icon'
import { OneLine } from '../../ui/Text'
import { Touch } from '../../ui/Touch'
import { color, ff, inRow, theme } from '../../ui/theme'
import type { DappEntry } from '../builtIn'
import { dappHost } from '../catalogue'
import { DappLogo } from '../DappLogo'

type Props = {
  entries: readonly DappEntry[]
  /**
   * Ids of entries. Those that aren't in `entries` have no effect.
   */
  favourites: readonly string[]
  /** The category whose heading is above the grid. Its name isn't repeated. */
  category?: string
  /**
   * Called for adding and removing alike, so the caller has to check which one applies.
   */
  onStar: (id: string) => void
}

/** DApps in two columns. A single one in the last row fills the width. */
export function DappGrid({ entries, favourites, category, onStar }: Props) {
  // The ids serve as keys and must be unique within `entries`. Categories are compared before
  // translation. Without a `category` none is equal, so the tiles name their own.
  return (
    <View style={styles.grid}>
      {entries.map((entry) => (
        <Tile
          key={entry.id}
          entry={entry}
          inCategory={entry.category === category}
          starred={favourites.includes(entry.id)}
          onStar={() => onStar(entry.id)}
        />
      ))}
    </View>
  )
}

type TileProps = {
  entry: DappEntry
  /**
   * Shortens the second line to the host, for example from "NFT · blur.io" to "blur.io".
   */
  inCategory: boolean
  starred: boolean
  onStar: () => void
}

/**
 * The two touch areas are siblings and not nested, so a tap on the star doesn't also open the
 * site. The browser gets the entry's first chain, which is undefined if the list is empty.
 */
function Tile({ entry, inCategory, starred, onStar }: TileProps) {
  const t = useT()
  const { navigate } = useNavigation()
  const { name, url, logo, category, chains } = entry
  return (
    <View style={styles.tile}>
      <Touch
        style={({ pressed }) => [styles.open, pressed && { opacity: 0.7 }]}
        onPress={() => navigate('DAppBrowser', { url, chain: chains[0] })}
        aria-label={name}
      >
        <DappLogo url={url} name={name} logo={logo} />
        <View style={styles.texts}>
          <OneLine style={styles.name}>{name}</OneLine>
          <OneLine style={styles.detail}>
            {[!inCategory && t(category), dappHost(url)].filter(Boolean).join(' · ')}
          </OneLine>
        </View>
      </Touch>
      <Touch
        onPress={onStar}
        style={styles.star}
        aria-label={fmtT(t('收藏 {name}'), { name })}
        accessibilityState={{ selected: starred }}
        aria-pressed={starred}
      >
        <Icon name="star" size={16} color={starred ? color.primary : color.border} />
      </Touch>
    </View>
  )
}

/**
 * Two tiles of 45% and the gap fit in a row, but a third doesn't. Growing then fills the remaining
 * width. `minWidth: 0` lets long names shrink instead of widening the tile. The star is 18 + 16 +
 * 10 = 44 wide, but its margin of -20 makes it take only 24 from the texts. It comes after them,
 * so it gets the taps where both overlap.
 */
const styles = StyleSheet.create({
  grid: { flexDirection: 'row', flexWrap: 'wrap', gap: 10 },
  tile: {
    ...inRow,
    flexGrow: 1,
    flexBasis: '45%',
    minWidth: 0,
    borderRadius: theme.radius.lg,
    backgroundColor: color.surface,
  },
  open: { ...inRow, flex: 1, minWidth: 0, gap: 8, padding: 10, paddingEnd: 4 },
  /** Enlarges the touch target, which overlaps the end of the name. */
  star: {
    alignSelf: 'stretch',
    justifyContent: 'center',
    paddingStart: 18,
    paddingEnd: 10,
    marginStart: -20,
  },
  texts: { flex: 1, minWidth: 0, gap: 2 },
  name: { fontFamily: ff.bodySemi, fontSize: 14, color: color.text },
  detail: { fontSize: 11, color: color.muted },
})
