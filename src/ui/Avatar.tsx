/*
 * Draws a cartoon face whose look is derived from a seed, without loading an image. All shapes are
 * placed in a square of 100 by 100 units, so `size` scales the whole picture. The two exported
 * wrappers differ from the drawing only in their default size and in the props they pass on.
 */
import { memo, useId } from 'react'
import { Circle, Ellipse, LinearGradient, Path, Stop, Svg } from '../platform/svg'
import { avatarLook } from './avatarLook'
import { color } from './theme'

const FACE = '#0B2A4A'
/**
 * Symmetrical about x = 50, like the eyes at 41 and 59, so shapes must be moved in pairs.
 */
const BODY =
  'M50 14C55 29 76 42 76 62C76 65 75.7 67.6 75 70C72 83 62 91 50 91C38 91 28 83 25 70C24.3 67.6 24 65 24 62C24 42 45 29 50 14Z'
const HIGHLIGHT =
  'M50 40C51.5 48 56.5 54 56.5 64C56.5 72.5 54 78 50 78C46 78 43.5 72.5 43.5 64C43.5 54 48.5 48 50 40Z'

type Props = {
  seed: string | number | null | undefined
  size?: number
  /** Determines the colours. */
  colored?: boolean
}

/** A generated picture for a user or a wallet. */
export const CartoonAvatar = memo(function CartoonAvatar({
  seed,
  size = 40,
  colored = false,
}: Props) {
  // The gradient is referenced by id, and ids are shared by a whole web page, so each avatar needs
  // its own.
  const body = useId()
  // The number 7 and the text "7" are the same seed.
  const look = avatarLook(String(seed ?? ''))
  // The background comes from the seed in either case.
  const [start, middle, end] = colored ? look.body : color.korri
  return (
    <Svg width={size} height={size} viewBox="0 0 100 100">
      <LinearGradient id={body} gradientUnits="userSpaceOnUse" x1={0} y1={10} x2={0} y2={92}>
        <Stop offset={0} stopColor={start} />
        <Stop offset={0.52} stopColor={middle} />
        <Stop offset={1} stopColor={end} />
      </LinearGradient>
      <Circle cx={50} cy={50} r={50} fill={look.background} />
      <Path d={BODY} fill={`url(#${body})`} />
      <Path d={HIGHLIGHT} fill="#fff" opacity={0.22} />
      <Ellipse cx={41} cy={60} rx={4} ry={5.4} fill={FACE} />
      <Ellipse cx={59} cy={60} rx={4} ry={5.4} fill={FACE} />
      <Circle cx={42.4} cy={58} r={1.4} fill="#fff" />
      <Circle cx={60.4} cy={58} r={1.4} fill="#fff" />
      <Circle cx={34} cy={68} r={4} fill="#fff" opacity={0.28} />
      <Circle cx={66} cy={68} r={4} fill="#fff" opacity={0.28} />
      <Path
        d="M43 70Q50 77 57 70"
        fill="none"
        stroke={FACE}
        strokeWidth={2.6}
        strokeLinecap="round"
      />
    </Svg>
  )
})

export const Avatar = ({ size = 28, ...look }: Props) => <CartoonAvatar {...look} size={size} />

/**
 * Passes on only the seed and the size, so the body keeps the default colours.
 */
export const ProfileAvatar = ({ seed, size = 44 }: Props) => (
  <CartoonAvatar seed={seed} size={size} />
)
