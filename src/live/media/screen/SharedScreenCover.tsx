/*
 * Passes `isScreenOpen` both to `useBroadcastSharing` and to the general `SecretCover`, and gives
 * that cover a stop button as its child.
 */
import { useT } from '../../../i18n/i18n'
import { useBroadcastSharing } from '../../../platform/otherWindows'
import { SecretCover } from '../../../ui/SecretCover'
import { GradientButton } from '../../../ui/walletKit'
import { useLive } from '../../useLive'

/** Hides secrets while the user shares the screen. */
export function SharedScreenCover() {
  const t = useT()
  const isScreenOpen = useLive((live) => live.isScreenOpen)
  // Reduced to a boolean, so a change inside `myScreen` alone does not render this again.
  const isSharing = useLive(({ myScreen }) => !!myScreen)
  useBroadcastSharing(isScreenOpen)
  return (
    <SecretCover isShared={isScreenOpen}>
      {isSharing && (
        <GradientButton
          label={t('停止分享')}
          onPress={() => void useLive.getState().stopScreenShare(null)}
        />
      )}
    </SecretCover>
  )
}
