/*
 * Tells whether transfers can be verified with this device's biometrics and offers the step that
 * is missing. A read-only session takes precedence and leads to the passkey, then to recovery if
 * this device has none. Otherwise the support read once on mount decides between a bare title, an
 * enabled note and an explanation of enrolment.
 */
import { useEffect, useState } from 'react'
import { fmtT, useT } from '../../i18n/i18n'
import { deviceAuthSupport } from '../../platform/deviceAuth'
import type { DeviceAuthSupport } from '../../platform/deviceAuth.types'
import { askToConfirm, showMessage } from '../../ui/dialogs'
import { humanError } from '../../ui/humanError'
import { Row } from '../../ui/rows'
import { useBusy } from '../../ui/useBusy'
import { isMissingPasskey } from '../NoLocalPasskeyError'
import { useSession } from '../session'

/**
 * Stands in when the support is still unknown or its check failed.
 */
const NO_SUPPORT: DeviceAuthSupport = {
  hardware: false,
  enrolled: false,
  secured: false,
  kinds: [],
}

/**
 * Face wins when both kinds are present; an empty list gives the generic name.
 */
function nameOf({ kinds }: DeviceAuthSupport) {
  if (kinds.includes('face')) return '面容识别'
  return kinds.includes('fingerprint') ? '指纹识别' : '生物识别'
}

/** Shows how payments are confirmed on this device, and what is missing. */
export function BiometricRow() {
  const t = useT()
  // Compares with false strictly, so a missing wallet or an unknown share doesn't count as
  // read-only.
  const readOnly = useSession(
    ({ user, wallet }) => user?.tier === 'otp' && wallet?.hasLocalShare === false,
  )
  const [device, setDevice] = useState<DeviceAuthSupport>()
  const { busy, run } = useBusy()
  const title = t('交易验证')
  const method = t(nameOf(device ?? NO_SUPPORT))

  useEffect(() => {
    deviceAuthSupport().then(setDevice, () => setDevice(NO_SUPPORT))
  }, [])

  async function enable() {
    const { ensurePasskeySession, openRecovery } = useSession.getState()
    try {
      await ensurePasskeySession()
      void showMessage(t('已开启'), fmtT(t('已启用通行密钥,转账将用 {method} 验证。'), { method }))
    } catch (error) {
      // Only a missing passkey leads on to recovery; other errors are just shown.
      if (!isMissingPasskey(error)) return void showMessage(humanError(error))
      const message = t('本机未设置通行密钥,请先通过「恢复码找回」在本机恢复钱包。')
      if (await askToConfirm(t('需要恢复钱包'), message, t('去恢复'))) openRecovery()
    }
  }

  const explainEnrollment = () =>
    showMessage(
      fmtT(t('开启 {method}'), { method }),
      t('请在系统「设置」中录入') + method + t(',以便为转账加一道安全验证。'),
    )

  if (readOnly) {
    const note = t('未开启 · 当前为只读登录')
    return <Row title={title} note={note} alarming busy={busy} onPress={() => void run(enable)} />
  }
  // Still checking: no note yet, so no false alarm flashes up.
  if (!device) return <Row title={title} />
  if (device.hardware && device.enrolled) {
    return <Row title={title} note={`${t('已开启')} · ${method}`} />
  }
  const note = t('设备未录入,去系统设置开启')
  return <Row title={title} note={note} alarming onPress={explainEnrollment} />
}
