import { coinId } from '../../chains/catalogue'
import { tokenDetailTarget } from '../../chains/tokenKeys'
import { openSmartLink } from '../../links/smartLinks'
import { useStack } from '../../navigation/useStack'
import { Text } from '../../ui/Text'
import { useTheme, useThemedStyles } from '../../ui/theme'
import { makeCardStyles } from '../kit/makeCardStyles'

/** "$ETH", or a web address without what ends the sentence. */
const LINKS = /(\$[a-z]\w+|https?:\/\/\S*[^\s.,;:!?)。,;:!?)])/i

/** What somebody wrote. Web addresses open, and coins that everybody knows by their sign have a page. */
export function PostText({ text }: { text: string }) {
  const card = useThemedStyles(makeCardStyles)
  const { color } = useTheme()
  const { navigate } = useStack()

  function opening(part: string) {
    if (!part.startsWith('$')) return () => openSmartLink(part)
    const symbol = part.slice(1).toUpperCase()
    const target = coinId(symbol) && tokenDetailTarget(null, symbol)
    return target ? () => navigate('TokenDetail', target) : undefined
  }

  return (
    <Text style={card.text}>
      {text.split(LINKS).map((part, index) => {
        const open = index % 2 === 1 && opening(part)
        if (!open) return part
        return (
          <Text
            key={index}
            role="link"
            suppressHighlighting
            onPress={open}
            style={{ color: color.blueInk }}
          >
            {part}
          </Text>
        )
      })}
    </Text>
  )
}
