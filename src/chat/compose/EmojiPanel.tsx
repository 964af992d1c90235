/*
 * Shows a fixed grid of emoji and passes the tapped one to onPick. It neither closes nor changes
 * any text itself, so several can be picked in a row.
 */
import { StyleSheet, View } from 'react-native'
import { Text } from '../../ui/Text'
import { Touch } from '../../ui/Touch'
import { centred } from '../../ui/theme'

/**
 * Split at the spaces, not into characters, because ❤️ consists of two code points. Each must
 * occur once, as it is its own key.
 */
const EMOJI =
  '😀 😁 😂 🤣 😊 😍 😘 😎 🤔 😅 😭 😡 👍 👎 🙏 👏 🔥 💯 🎉 ❤️ 💰 🚀 📈 📉 🤝 💎 🙌 😤 🥳 😴 🤯 ✅'.split(
    ' ',
  )

export function EmojiPanel({ onPick }: { onPick: (emoji: string) => void }) {
  return (
    <View style={styles.panel}>
      {EMOJI.map((emoji) => (
        <Touch key={emoji} onPress={() => onPick(emoji)} style={styles.cell}>
          <Text allowFontScaling={false} style={styles.emoji}>
            {emoji}
          </Text>
        </Touch>
      ))}
    </View>
  )
}

const styles = StyleSheet.create({
  panel: { flexDirection: 'row', flexWrap: 'wrap', paddingHorizontal: 8, paddingVertical: 6 },
  cell: { ...centred, width: '12.5%', height: 48 },
  emoji: { fontSize: 26, lineHeight: 34 },
})
