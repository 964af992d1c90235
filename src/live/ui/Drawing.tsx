/*
 * Puts the shapes it is given on a grid of 24 by 24 and paints them with one color, either as fill
 * or as stroke, which the shapes inherit from the `Svg`.
 */
import type { ReactNode } from 'react'
import type { ColorValue } from 'react-native'
import { Svg } from '../../platform/svg'

type Props = { size: number; color: ColorValue; isFilled: boolean; children: ReactNode }

/** An icon of the live rooms, of lines or filled. */
export const Drawing = ({ size, color, isFilled, children }: Props) => (
  <Svg
    width={size}
    height={size}
    viewBox="0 0 24 24"
    fill={isFilled ? color : 'none'}
    stroke={isFilled ? 'none' : color}
    strokeWidth={1.8}
    strokeLinecap="round"
    strokeLinejoin="round"
  >
    {children}
  </Svg>
)
