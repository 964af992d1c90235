import { askDevice } from '../lock/deviceAuth'
import { mpcPk } from './bridge'
import { privateKeyItems } from './deviceItems'
import { KeyWorkerPage } from './KeyWorkerPage'
import scripts from './page/scripts.json'

/** Runs the page with the recovery phrases and private keys. */
export const MpcWorkerPkHost = ({ active = false }: { active?: boolean }) => (
  <KeyWorkerPage
    bridge={mpcPk}
    active={active}
    page="privateKey"
    firstScript={scripts.privateKey}
    services={{ items: privateKeyItems, keyPrefix: 'pk:', confirm: askDevice }}
  />
)
