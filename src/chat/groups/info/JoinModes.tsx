/*
 * Offers the ways to join a group and sends the chosen one as a patch, unless that mode can't be
 * switched on yet.
 */
import { View } from 'react-native'
import type { GroupDetail, JoinMode } from '../../../api/im'
import { useT } from '../../../i18n/i18n'
import { showMessage } from '../../../ui/dialogs'
import { Rows } from '../../../ui/rows'
import { Segments } from '../../../ui/segments'
import { JOIN_MODES } from '../../store/groupRecords'
import type { Patch } from './useGroupSettings'

type Props = {
  detail: GroupDetail
  patch: Patch
  /** Called if a token and a minimum holding are missing. */
  onNeedToken: () => void
}

/** Selects who can join the group. */
export function JoinModes({ detail: { joinMode, token }, patch, onNeedToken }: Props) {
  const t = useT()

  function choose(mode: JoinMode) {
    // Choosing the current mode sends nothing. If no mode is set, the control shows 'public', but
    // no choice equals undefined here, so picking one is still sent.
    if (mode === joinMode) return
    // Paid joining just shows a notice. Token mode without a token, or with one that has no
    // minimum, goes to `onNeedToken` and leaves the mode unchanged.
    if (mode === 'paid') void showMessage(t('付费加入'), t('暂未开放'))
    else if (mode === 'token' && !token?.min) onNeedToken()
    else void patch({ joinMode: mode })
  }

  return (
    <Rows title={t('进群方式')}>
      <View style={{ paddingVertical: 14 }}>
        <Segments
          value={joinMode ?? 'public'}
          options={JOIN_MODES.map(({ key, label }) => ({ key, label: t(label) }))}
          onChange={choose}
        />
      </View>
    </Rows>
  )
}
