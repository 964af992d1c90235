/*
 * Shows the devices signed in to the account and signs out those the user picks. The button of a
 * single device and the one for all others both go through `confirmSignOut` to `signOut`, which
 * revokes the devices one by one and then reloads the list. If the service demands an e-mail code
 * midway, the devices still left are kept in `unproved` and the code dialog takes over. A correct
 * code renews the session and calls `signOut` again with that rest.
 */
import { useState } from 'react'
import { ScrollView, View } from 'react-native'
import { Auth, Devices, type SignedInDevice } from '../../api/account'
import { formatDateTime } from '../../format/times'
import { useT } from '../../i18n/i18n'
import { askToConfirm, showMessage } from '../../ui/dialogs'
import { LoadState } from '../../ui/EmptyState'
import { Screen } from '../../ui/headers'
import { humanError } from '../../ui/humanError'
import { LinkButton } from '../../ui/LinkButton'
import { PillButton } from '../../ui/PillButton'
import { PullToRefresh } from '../../ui/PullToRefresh'
import { Text } from '../../ui/Text'
import { color, ff, inRow, S } from '../../ui/theme'
import { answerOf, useLoad } from '../../ui/useLoad'
import { CodeDialog } from '../proof/CodeDialog'
import { useEmailProof } from '../proof/useEmailProof'
import { useSession } from '../session'

/** Lists the signed-in devices. All except this one can be signed out. */
export function DeviceManage() {
  const t = useT()
  const { load, retry } = useLoad('devices', async () => (await Devices.list()).list ?? [])
  const devices = answerOf(load) ?? []
  const others = devices.filter(({ current }) => !current)
  const [leaving, setLeaving] = useState<SignedInDevice[]>([])

  /** After several sign-outs in a row, the service requires an e-mail code. */
  const [unproved, setUnproved] = useState<SignedInDevice[]>([])
  const email = useSession((session) => session.user?.email)
  const proof = useEmailProof({
    address: email ?? '',
    async onProof({ tempToken = '' }) {
      const { token, userId } = await Auth.otpLogin(tempToken)
      await useSession.getState().setSession(token, userId, email ?? '', 'otp')
      await signOut(unproved)
    },
  })

  async function signOut(chosen: SignedInDevice[]) {
    // A copy that shrinks while the loop runs over the unchanged `chosen`. If a code is demanded
    // at the second of three devices, it holds the second and third.
    const left = [...chosen]
    setLeaving(chosen)
    try {
      for (const { id } of chosen) {
        // Revokes one device at a time, so that `left` is exact whenever an error ends the loop.
        await Devices.revoke(id).catch((error) => {
          // otherwise the device has signed out meanwhile
          if (error.code !== 'NO_DEVICE') throw error
        })
        // Also reached for a device that was already gone, since its error was swallowed above.
        left.shift()
      }
      proof.back()
    } catch (error) {
      // `Object` keeps this lookup from throwing when the caught value is null or undefined.
      if (Object(error).code === 'CODE_NEEDED') {
        setUnproved(left)
        await proof.sendCode()
        // the reloaded list shows whether it is still signed in
      } else void showMessage(humanError(error))
    }
    // Runs after success and failure alike. `leaving` is cleared only afterwards, so the buttons
    // stay busy until the reload has finished.
    await retry()
    setLeaving([])
  }

  async function confirmSignOut(...chosen: SignedInDevice[]) {
    // Only a single device gets an explanation; for several, `message` is undefined and the title
    // stands alone.
    const [title, message] =
      chosen.length > 1 ? [t('注销其他所有设备')] : [t('注销设备'), t('注销后该设备需重新登录')]
    if (await askToConfirm(title, message, t('注销'), { style: 'destructive' }))
      await signOut(chosen)
  }

  return (
    <Screen title={t('登记设备')}>
      <ScrollView
        contentContainerStyle={{ padding: 16 }}
        refreshControl={<PullToRefresh reload={retry} />}
      >
        <Text style={{ lineHeight: 20, color: color.muted, marginBottom: 14 }}>
          {t('这些是已登录你账号的设备。发现陌生设备可随时注销,注销后该设备需重新登录。')}
        </Text>
        {others.length > 1 && (
          <LinkButton
            label={t('注销其他所有设备')}
            disabled={leaving.length > 0}
            onPress={() => void confirmSignOut(...others)}
          />
        )}
        {devices.map((device, index) => (
          <DeviceRow
            key={device.id ?? index}
            device={device}
            leaving={leaving.some(({ id }) => id === device.id)}
            onSignOut={() => void confirmSignOut(device)}
          />
        ))}
        {devices.length === 0 && (
          <LoadState load={load} empty={t('暂无已登记设备')} onRetry={() => void retry()} />
        )}
      </ScrollView>
      <CodeDialog proof={proof} submit="注销设备" />
    </Screen>
  )
}

function DeviceRow(props: { device: SignedInDevice; leaving: boolean; onSignOut: () => void }) {
  const t = useT()
  const { device, leaving, onSignOut } = props
  const name = device.device_name || device.name || t('设备')
  // Empty parts are filtered out, so that no separator stands next to nothing.
  const about = [device.device_platform, formatDateTime(new Date(device.created_at ?? ''))].filter(
    Boolean,
  )

  return (
    <View style={[S.card, { ...inRow, gap: 12 }]}>
      <View style={{ flex: 1, gap: 3 }}>
        <Text style={{ fontFamily: ff.bodySemi, fontSize: 15, color: color.text }}>
          {device.current ? `${name}  ·  ${t('本机')}` : name}
        </Text>
        <Text style={S.hint}>{about.join('  ·  ')}</Text>
      </View>
      {!device.current && (
        <PillButton destructive label={t('注销')} busy={leaving} onPress={onSignOut} />
      )}
    </View>
  )
}
