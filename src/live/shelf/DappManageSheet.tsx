/*
 * Lets the host remove DApps from the room, add one by its link, or pick one from suggestions. It
 * keeps no copy of the list: each edit builds a complete new list from the `dapps` prop and passes
 * it to `onSave`, and the rows change when the prop does. The edits share one `busy` state,
 * because two of them built from the same old list would overwrite each other.
 */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import type { LiveDapp } from '../../api/live'
import { dappCatalog, dappHost, fetchDapps } from '../../dapp/catalogue'
import { DappLogo } from '../../dapp/DappLogo'
import { fmtT, useT } from '../../i18n/i18n'
import { showMessage } from '../../ui/dialogs'
import { Icon } from '../../ui/Icon'
import { Sheet } from '../../ui/Sheet'
import { OneLine, Text } from '../../ui/Text'
import { TextInput } from '../../ui/TextInput'
import { Touch } from '../../ui/Touch'
import { color, ff, inRow, S } from '../../ui/theme'
import { useBusy } from '../../ui/useBusy'
import { answerOf, useLoad } from '../../ui/useLoad'
import { GradientButton } from '../../ui/walletKit'
import { fieldText } from '../settings/ModeChoice'
import { DAPP_NAME_MAX, hasDapp, LIVE_DAPP_MAX, readDapp } from './dappLink'

/**
 * At two per row, this makes at most twelve rows.
 */
const MAX_SUGGESTED = 24
/**
 * The start value of the two fields, and what they return to after a successful addition.
 */
const EMPTY = { name: '', url: '' }

type Props = {
  visible: boolean
  dapps: readonly LiveDapp[]
  onClose: () => void
  /** Saves the whole list, and returns whether that worked. */
  onSave: (dapps: LiveDapp[]) => Promise<boolean>
}

/** Edits the DApps of the room. */
export function DappManageSheet({ visible, onClose, ...list }: Props) {
  const t = useT()
  // Held outside `Sheet`, so the typed text doesn't depend on whether the sheet keeps its content
  // mounted while closed.
  const [typed, setTyped] = useState(EMPTY)
  return (
    <Sheet visible={visible} onClose={onClose} title={t('挂 DApp')} scroll>
      <Dapps {...list} typed={typed} onType={setTyped} />
    </Sheet>
  )
}

type Entry = typeof EMPTY
type DappsProps = Pick<Props, 'dapps' | 'onSave'> & { typed: Entry; onType: (next: Entry) => void }

function Dapps({ dapps, onSave, typed, onType }: DappsProps) {
  const t = useT()
  const { busy, run } = useBusy()
  // `dappCatalog()` fills the grid as long as there is no fetched answer.
  const suggested = answerOf(useLoad('', fetchDapps).load) ?? dappCatalog()
  // Also true for a list that is already over the limit. Adding is then blocked, while removing
  // still works.
  const isFull = dapps.length >= LIVE_DAPP_MAX
  const fullText = fmtT(t('最多挂 {n} 个 DApp'), { n: LIVE_DAPP_MAX })

  async function addTyped() {
    const dapp = readDapp(typed.name, typed.url)
    // The fields keep their text here, so that the user can correct the link.
    if (!dapp) return void showMessage(t('链接需以 https:// 开头'))
    // A link that is already in the list counts as saved without a request, and the fields are
    // cleared as well. If `onSave` returns false, the text stays for another try.
    const isSaved = hasDapp(dapps, dapp.url) || (await onSave([...dapps, dapp]))
    if (isSaved) onType(EMPTY)
  }

  function add(dapp: LiveDapp) {
    // Suggestions stay tappable when the list is full, so the limit is explained here. The button
    // for a typed link is disabled instead, and shows the same text as its label.
    if (isFull) void showMessage(fullText)
    else void run(() => onSave([...dapps, dapp]))
  }

  // Rows use the link as their key, so no link may occur twice; both ways of adding check
  // `hasDapp` for this. Removing filters by object identity, so the entry must come from the
  // current `dapps`. Removing the last one passes an empty list, which `RoomSheets` saves as null.
  return (
    <View style={styles.body}>
      <Text style={fieldText.hint}>
        {fmtT(t('观众点一下就能在内置浏览器打开。最多 {n} 个。'), { n: LIVE_DAPP_MAX })}
      </Text>
      {dapps.map((dapp) => (
        <View key={dapp.url} style={styles.row}>
          <DappLogo url={dapp.url} name={dapp.name} size={34} />
          <View style={{ flex: 1 }}>
            <OneLine style={S.name}>{dapp.name}</OneLine>
            <OneLine style={S.small}>{dappHost(dapp.url)}</OneLine>
          </View>
          <Touch
            aria-label={`${t('移除')} ${dapp.name}`}
            hitSlop={10}
            disabled={busy}
            onPress={() => void run(() => onSave(dapps.filter((each) => each !== dapp)))}
          >
            <Text style={styles.remove}>{t('移除')}</Text>
          </Touch>
        </View>
      ))}

      <Text style={S.label}>{t('添加自定义 DApp')}</Text>
      <TextInput
        aria-label={t('名字(选填)')}
        placeholder={t('名字(选填)')}
        maxLength={DAPP_NAME_MAX}
        value={typed.name}
        onChangeText={(name) => onType({ ...typed, name })}
        style={S.input}
      />
      <TextInput
        testID="dapp-url"
        placeholder="https://"
        keyboardType="url"
        verbatim
        value={typed.url}
        onChangeText={(url) => onType({ ...typed, url })}
        style={S.input}
      />
      <GradientButton
        label={isFull ? fullText : t('添加')}
        disabled={isFull || !typed.url.trim()}
        loading={busy}
        onPress={() => void run(addTyped)}
      />

      <Text style={[S.label, { marginTop: 10 }]}>{t('常用 DApp')}</Text>
      <View style={styles.grid}>
        {suggested.slice(0, MAX_SUGGESTED).map((entry) => {
          // Disables the suggestion and turns its plus into a tick.
          const isAdded = hasDapp(dapps, entry.url)
          // The logo is for display here. Only the link and the name are saved, the name cut to
          // the same length that the text field allows.
          const { url, logo } = entry
          return (
            <Touch
              key={entry.id}
              disabled={busy || isAdded}
              onPress={() => add({ name: entry.name.slice(0, DAPP_NAME_MAX), url })}
              style={styles.suggestion}
            >
              <DappLogo url={url} name={entry.name} logo={logo} size={22} />
              <OneLine style={styles.suggestionName}>{entry.name}</OneLine>
              <Icon
                name={isAdded ? 'check' : 'plus'}
                size={14}
                color={isAdded ? color.greenInk : color.muted}
              />
            </Touch>
          )
        })}
      </View>
    </View>
  )
}

/**
 * Two suggestions of 48.5% take 97% of a row, and `space-between` turns the other 3% into the gap
 * between them.
 */
const styles = StyleSheet.create({
  body: { gap: 10, paddingBottom: 8 },
  row: { ...inRow, gap: 10, minHeight: 48 },
  remove: { fontFamily: ff.bodySemi, fontSize: 13, color: color.redInk },
  grid: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'space-between', rowGap: 8 },
  suggestion: {
    ...inRow,
    width: '48.5%',
    minHeight: 44,
    gap: 8,
    paddingHorizontal: 10,
    borderRadius: 12,
    backgroundColor: color.surface2,
  },
  suggestionName: { flex: 1, fontSize: 13, color: color.text },
})
