/*
 * Draws the dark modules as unit squares in a view box that is one unit wide per module, so `size`
 * only scales the drawing and doesn't rebuild the path.
 */
import { create } from 'qrcode'
import { useMemo } from 'react'
import { Path, Rect, Svg } from '../platform/svg'

/** Renders a QR code as one SVG path. */
export function QrCode(props: { value: string; size: number; level?: 'L' | 'M' }) {
  const { value, size, level = 'M' } = props
  const { width, path } = useMemo(() => {
    const { modules } = create(value, { errorCorrectionLevel: level })
    let dark = ''
    for (let y = 0; y < modules.size; y += 1) {
      for (let x = 0; x < modules.size; x += 1) {
        // `get` takes the row first. A dark module in column 3 of row 5 adds `M3 5h1v1h-1z`.
        if (modules.get(y, x)) dark += `M${x} ${y}h1v1h-1z`
      }
    }
    return { width: modules.size, path: dark }
  }, [value, level])

  return (
    <Svg width={size} height={size} viewBox={`0 0 ${width} ${width}`} aria-label="QR">
      <Rect width={width} height={width} fill="#fff" />
      <Path d={path} fill="#0D1526" />
    </Svg>
  )
}
