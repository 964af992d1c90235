import { useId } from 'react'
import { StyleSheet } from 'react-native'
import { isRTL } from '../platform/layoutDirection'
import { LinearGradient, Path, RadialGradient, Rect, Stop, Svg } from '../platform/svg'

const LINES = {
  diagonal: { x1: '0%', y1: '0%', x2: '100%', y2: '100%' },
  horizontal: { x1: '0%', y1: '0%', x2: '100%', y2: '0%' },
  vertical: { x1: '0%', y1: '0%', x2: '0%', y2: '100%' },
}
const FROM_RIGHT = { ...LINES.horizontal, x1: '100%', x2: '0%' }

/**
 * A gradient of the brand colours that fills its parent. A horizontal one is light at the start of
 * the line, so that dark text is readable there.
 */
export function KorriGradient({ dir = 'diagonal' }: { dir?: keyof typeof LINES }) {
  const gradient = useId()
  const line = dir === 'horizontal' && isRTL() ? FROM_RIGHT : LINES[dir]
  return (
    <Svg width="100%" height="100%" style={styles.fill}>
      <LinearGradient id={gradient} {...(line ?? LINES.diagonal)}>
        <Stop offset={0} stopColor="#8CD8FF" />
        <Stop offset={0.55} stopColor="#3B82F6" />
        <Stop offset={1} stopColor="#1B3FE0" />
      </LinearGradient>
      <Rect width="100%" height="100%" fill={`url(#${gradient})`} />
    </Svg>
  )
}

/** A soft glow that fills its parent. */
export function KorriHalo({ color = '#0E86F7' }: { color?: string }) {
  const glow = useId()
  return (
    <Svg width="100%" height="100%" style={styles.fill}>
      <RadialGradient id={glow} cx="50%" cy="50%" rx="50%" ry="50%" fx="50%" fy="50%">
        <Stop offset={0} stopColor={color} stopOpacity={0.18} />
        <Stop offset={0.55} stopColor={color} stopOpacity={0.06} />
        <Stop offset={1} stopColor={color} stopOpacity={0} />
      </RadialGradient>
      <Rect width="100%" height="100%" fill={`url(#${glow})`} />
    </Svg>
  )
}

/** Width and height of the logo's view box. */
const SIDE = 428.88

const PETALS = [
  'M357.2 307.3C352.6 249.8 363.2 178.7 344.8 151.3C363.2 178.7 292.1 234.9 261.3 283.8A52 52 0 1 0 357.2 307.3z',
  'M104.7 286.4C156.9 311.2 213.2 356 246.1 353.7C213.2 356 200 266.3 173.1 215.2A52 52 0 1 0 104.7 286.4z',
  'M249.1 78.3C201.5 111 134.6 137.4 120.2 167C134.6 137.4 218.9 170.8 276.6 173A52 52 0 1 0 249.1 78.3z',
].join('')

const PETAL_COLORS = {
  flame: '#3889ff',
  ink: '#3889ff',
  white: '#FFFFFF',
  silver: '#FFFFFF',
  badge: '#FFFFFF',
}

type MarkProps = {
  size?: number
  variant?: keyof typeof PETAL_COLORS | 'mono'
  /** Adds a glow behind the petals. Not for "mono" and "badge". */
  glow?: boolean
  /** Colour of the variant "mono". */
  color?: string
}

export function KorriMark({
  size = 40,
  variant = 'flame',
  glow = true,
  color = '#3889ff',
}: MarkProps) {
  const gradient = useId()
  const isBadge = variant === 'badge'
  const glows = glow && !isBadge && variant !== 'mono'
  return (
    <Svg width={size} height={size} viewBox={`0 0 ${SIDE} ${SIDE}`}>
      {isBadge && (
        <LinearGradient id={gradient} x1="0%" y1="0%" x2="100%" y2="100%">
          <Stop offset={0} stopColor="#19baf2" />
          <Stop offset={1} stopColor="#1d74eb" />
        </LinearGradient>
      )}
      {glows && (
        <RadialGradient id={gradient} cx="50%" cy="50%" rx="50%" ry="50%" fx="50%" fy="50%">
          <Stop offset={0} stopColor="#1399FA" stopOpacity={0.26} />
          <Stop offset={1} stopColor="#1399FA" stopOpacity={0} />
        </RadialGradient>
      )}
      {(isBadge || glows) && (
        <Rect
          width={SIDE}
          height={SIDE}
          rx={isBadge ? 0.2237 * SIDE : 0}
          fill={`url(#${gradient})`}
        />
      )}
      <Path
        d={PETALS}
        fill={variant === 'mono' ? color : (PETAL_COLORS[variant] ?? PETAL_COLORS.flame)}
      />
    </Svg>
  )
}

// Browsers would otherwise paint this absolutely positioned drawing above the parent's icon.
const styles = StyleSheet.create({ fill: { position: 'absolute', inset: 0, zIndex: -1 } })
