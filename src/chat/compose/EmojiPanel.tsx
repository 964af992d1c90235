import { Pressable, StyleSheet, View } from 'react-native'
import { Text } from '../../ui/Text'
import { centred } from '../../ui/theme'

const EMOJI =
  '😀 😁 😂 🤣 😊 😍 😘 😎 🤔 😅 😭 😡 👍 👎 🙏 👏 🔥 💯 🎉 ❤️ 💰 🚀 📈 📉 🤝 💎 🙌 😤 🥳 😴 🤯 ✅'.split(
    ' ',
  )

export function EmojiPanel({ onPick }: { onPick: (emoji: string) => void }) {
  return (
    <View style={styles.panel}>
      {EMOJI.map((emoji) => (
        <Pressable key={emoji} role="button" onPress={() => onPick(emoji)} style={styles.cell}>
          <Text allowFontScaling={false} style={styles.emoji}>
            {emoji}
          </Text>
        </Pressable>
      ))}
    </View>
  )
}

const styles = StyleSheet.create({
  panel: { flexDirection: 'row', flexWrap: 'wrap', paddingHorizontal: 8, paddingVertical: 6 },
  cell: { ...centred, width: '12.5%', height: 48 },
  emoji: { fontSize: 26, lineHeight: 34 },
})
