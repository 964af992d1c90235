import { PillButton } from '../../ui/PillButton'

type Props = {
  on: boolean
  /** Translated; says what is so, or what a tap does. */
  label: string
  busy: boolean
  onPress: () => void
  withIcon?: boolean
  large?: boolean
}

/** Follows a trader or subscribes to a channel, and ends it again. */
export const FollowButton = ({ withIcon, ...button }: Props) => (
  <PillButton
    {...button}
    quiet={button.on}
    icon={withIcon ? (button.on ? 'check' : 'user-plus') : undefined}
  />
)
