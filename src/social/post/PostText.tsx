import { coinId } from '../../chains/catalogue'
import { openSmartLink } from '../../links/smartLinks'
import { Text } from '../../ui/Text'
import { color } from '../../ui/theme'
import { useTokenLink } from '../kit/useTokenLink'

/** Matches "$ETH" and web addresses, without the punctuation at the end. */
const LINKS = /(\$[a-z]\w+|https?:\/\/\S*[^\s.,;:!?)。,;:!?)])/i

/** The text of a post. Web addresses and well-known coins are links. */
export function PostText({ text }: { text: string }) {
  const linkTo = useTokenLink()

  function opening(part: string) {
    if (!part.startsWith('$')) return () => openSmartLink(part)
    const symbol = part.slice(1).toUpperCase()
    return coinId(symbol) ? linkTo({ symbol }) : undefined
  }

  return (
    <Text style={{ fontSize: 15, lineHeight: 23 }}>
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
