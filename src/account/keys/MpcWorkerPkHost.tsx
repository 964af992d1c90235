import { mpcPk } from './bridge'
import { privateKeyItems } from './deviceItems'
import { KeyWorkerPage } from './KeyWorkerPage'
import scripts from './page/scripts.json'
import { useDeviceConfirmation } from './useDeviceConfirmation'

/** Keeps the page that holds recovery phrases and private keys. */
export function MpcWorkerPkHost({ active = false }: { active?: boolean }) {
  const confirm = useDeviceConfirmation()
  return (
    <KeyWorkerPage
      bridge={mpcPk}
      active={active}
      page="privateKey"
      firstScript={scripts.privateKey}
      services={{ items: privateKeyItems, keyPrefix: 'pk:', confirm }}
    />
  )
}
