import { useEffect } from 'react'
import { useT } from '../../i18n/i18n'
import { Alert } from '../../platform/alert'
import { useLive } from '../useLive'

const REASONS = {
  denied: '没有麦克风权限,其他人听不到你。请在浏览器或系统设置里允许使用麦克风,再打开麦克风。',
  missing: '没有找到可用的麦克风,其他人听不到你。请检查设备,再打开麦克风。',
}

/** Says once why my microphone is off although I switched it on. */
export function useMicFailureAlert() {
  const t = useT()
  const failure = useLive((live) => live.micFailure)
  useEffect(() => {
    if (!failure) return
    useLive.setState({ micFailure: null })
    Alert.alert(t('麦克风没有打开'), t(REASONS[failure]))
  }, [failure, t])
}
