import { coinId } from '../../chains/catalogue'
import { tokenDetailTarget } from '../../chains/tokenKeys'
import { useStack } from '../../navigation/useStack'
import { Text } from '../../ui/Text'
import { useTheme, useThemedStyles } from '../../ui/theme'
import { makeCardStyles } from '../kit/makeCardStyles'

/** What somebody wrote. Coins that everybody knows by their sign, such as $ETH, lead to their page. */
export function PostText({ text }: { text: string }) {
  const card = useThemedStyles(makeCardStyles)
  const { color } = useTheme()
  const { navigate } = useStack()

  return (
    <Text style={card.text}>
      {text.split(/(\$[a-z]\w+)/i).map((part, index) => {
        const symbol = part.slice(1).toUpperCase()
        const target = index % 2 === 1 && coinId(symbol) && tokenDetailTarget(null, symbol)
        if (!target) return part
        return (
          <Text
            key={index}
            role="link"
            suppressHighlighting
            onPress={() => navigate('TokenDetail', target)}
            style={{ color: color.blueInk }}
          >
            {part}
          </Text>
        )
      })}
    </Text>
  )
}
