import { useRef, useState } from 'react'
import { useT } from '../../i18n/i18n'
import { Alert } from '../../platform/alert'
import { Row } from '../../ui/rows'
import { checkForUpdate, type UpdateInfo } from './updates/checkForUpdate'
import { UpdateDialog } from './updates/UpdateDialog'

/** Looks for a newer app now, whether or not the service offers it at the start. */
export function UpdateRow() {
  const t = useT()
  const [checking, setChecking] = useState(false)
  const [offer, setOffer] = useState<UpdateInfo | null>(null)
  const running = useRef(false)

  async function check() {
    if (running.current) return
    running.current = true
    setChecking(true)
    const found = await checkForUpdate()
    running.current = false
    setChecking(false)
    if (found?.hasNewer) return setOffer(found)
    const [title, message] = found
      ? ['已是最新版本', '当前已是最新版本，无需更新。']
      : ['检查失败', '无法连接到服务器，请稍后重试。']
    Alert.alert(t(title), t(message), [{ text: t('我知道了') }])
  }

  return (
    <>
      <Row title={t(checking ? '检查中…' : '检查更新')} onPress={() => void check()} />
      {offer && <UpdateDialog offer={offer} onLater={() => setOffer(null)} />}
    </>
  )
}
