/*
 * Provides the two optional extras of a new post: a linked trade and a red packet. In both cases
 * the parent owns the value, which comes in as a prop and goes back through `onChange`, with null
 * for removal. Only the state of the sheets is kept here. A picked trade is converted by `attach`
 * first, while a packet is handed over as the compose sheet created it and must be ended before it
 * is removed.
 */
import { type ReactNode, useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useSession } from '../../account/session'
import type { Redpacket } from '../../api/redpacket'
import { networkName } from '../../chains/catalogue'
import { fmtT, useT } from '../../i18n/i18n'
import { endPacket } from '../../redpacket/packets/endPacket'
import { isOver } from '../../redpacket/packets/looks'
import { RedpacketComposeSheet } from '../../redpacket/packets/RedpacketComposeSheet'
import { canSendPackets, useRp } from '../../redpacket/packets/useRp'
import { Icon, type IconName } from '../../ui/Icon'
import { LinkButton } from '../../ui/LinkButton'
import { OneLine, Text } from '../../ui/Text'
import { Touch } from '../../ui/Touch'
import { color, inRow, S } from '../../ui/theme'
import { narrateText } from '../kit/describeTrade'
import { cleanSym } from '../kit/tokenTexts'
import { type AttachedTrade, attach } from './attachment'
import { ActionLabel, TradePicker } from './TradePicker'

type TradeProps = { trade: AttachedTrade | null; onChange: (trade: AttachedTrade | null) => void }

/** Lets the user link a new post to one of their own trades. */
export function TradeAttachment({ trade, onChange }: TradeProps) {
  const t = useT()
  // Separate from `wasOpened`, because closing the sheet must hide the picker without unmounting
  // it.
  const [isPicking, setPicking] = useState(false)
  // Loads the trades once, when the picker first opens.
  const [wasOpened, setOpened] = useState(false)

  // Serves both the first choice and a later change. `wasOpened` is never set back, so after the
  // first call only `visible` changes.
  function pick() {
    setOpened(true)
    setPicking(true)
  }

  // The hints tell the user what becomes public before they post. The first one quotes the shared
  // details if the trade has them. The warning about the chain is skipped for 'perp' alone, so a
  // trade with no category still gets it.
  return (
    <View>
      {trade ? (
        <Attached onChange={pick} onRemove={() => onChange(null)}>
          <Text style={styles.strong}>{cleanSym(trade.symbol || trade.tokenKey)}</Text>
          {!!trade.side && <ActionLabel trade={trade} />}
          <Text style={S.small}>{networkName(trade.chain)}</Text>
        </Attached>
      ) : (
        <AddButton icon="market" label={t('关联一笔成交(可选)')} onPress={pick} />
      )}
      <Text style={styles.hint}>
        {trade?.shared
          ? fmtT(t('别人会看到:{trade}'), { trade: narrateText(trade.shared, t) })
          : t('关联你的一笔成交,别人能看到你的真实买卖')}
      </Text>
      {trade && (
        <Text style={styles.hint}>{t('发布后,这笔成交会一直公开,以后改隐私设置也不变。')}</Text>
      )}
      {trade && trade.category !== 'perp' && (
        <Text style={styles.hint}>{t('公开的成交能在链上查到,从而找到你的地址和全部资产。')}</Text>
      )}
      {wasOpened && (
        <TradePicker
          visible={isPicking}
          onClose={() => setPicking(false)}
          onPick={(picked) => {
            // The parent stores the smaller attached form in the draft and publishes from it, not
            // the full trade from the list.
            onChange(attach(picked))
            setPicking(false)
          }}
        />
      )}
    </View>
  )
}

type PacketProps = { packet: Redpacket | null; onChange: (packet: Redpacket | null) => void }

/** Adds a red packet for the readers. Hidden if the feed doesn't support red packets. */
export function PacketAttachment({ packet, onChange }: PacketProps) {
  const t = useT()
  const selfUserId = useSession(({ user }) => user?.id)
  const isOffered = useRp(({ config }) => canSendPackets(config, 'feed'))
  const loadConfig = useRp((rp) => rp.loadConfig)
  const [isOpen, setOpen] = useState(false)

  // `void` keeps the promise from being returned, since React would take a returned value for the
  // cleanup function.
  useEffect(() => void loadConfig(), [loadConfig])

  // The packet may have expired while the draft was stored.
  const isExpired = useRp(({ cards }) => !!packet && isOver(cards[packet.id]?.status))
  // Requests the card whose status `isExpired` reads. This runs for a packet that was just created
  // as well as for one that came from a draft.
  useEffect(() => {
    if (packet) useRp.getState().ensureCards([packet.id], true)
  }, [packet])

  /** The paid packet can't be used for another post, so removing it returns the money. */
  async function remove({ id }: Redpacket) {
    // An expired packet is detached without a call to `endPacket`. Otherwise it stays attached
    // unless `endPacket` reports success, so the user doesn't lose sight of money that wasn't
    // returned.
    if (isExpired || (await endPacket(id))) onChange(null)
  }

  // This return must stay below the hooks, because React needs the same hooks in each render and
  // the config can arrive later.
  if (!isOffered) return null
  // A count of 1 has its own source text, so that translations can use a singular.
  return (
    <View>
      {packet ? (
        <Attached onRemove={() => void remove(packet)}>
          {isExpired && <Text style={[S.red, { fontSize: 13 }]}>{t('红包已过期')}</Text>}
          <OneLine style={styles.strong}>
            {fmtT(t(packet.shareCount === 1 ? '红包 · {mode} · 1 个' : '红包 · {mode} · {n} 个'), {
              mode: t(packet.mode === 'random' ? '拼手气' : '普通红包'),
              n: packet.shareCount,
            })}
          </OneLine>
        </Attached>
      ) : (
        <AddButton icon="packet" label={t('附加红包')} onPress={() => setOpen(true)} />
      )}
      <RedpacketComposeSheet
        visible={isOpen}
        onClose={() => setOpen(false)}
        ctx={{ scene: 'feed', selfUserId }}
        onCreated={onChange}
      />
    </View>
  )
}

function AddButton(props: { icon: IconName; label: string; onPress: () => void }) {
  return (
    <Touch onPress={props.onPress} style={[styles.box, styles.add]}>
      <Icon name={props.icon} size={17} color={color.primary} />
      <Text style={styles.link}>{props.label}</Text>
    </Touch>
  )
}

type AttachedProps = { children: ReactNode; onChange?: () => void; onRemove: () => void }

/**
 * Without `onChange` there is no button to replace the content. A packet is shown that way: it has
 * to be removed before another one can be added.
 */
function Attached({ children, onChange, onRemove }: AttachedProps) {
  const t = useT()
  return (
    <View style={styles.box}>
      <View style={styles.content}>{children}</View>
      {onChange && <LinkButton small label={t('更换')} onPress={onChange} />}
      <Touch hitSlop={6} onPress={onRemove}>
        <Text style={[styles.link, { color: color.redInk }]}>{t('移除')}</Text>
      </Touch>
    </View>
  )
}

/**
 * `content` takes the free width and wraps, so long names don't push the buttons out of the box.
 */
const styles = StyleSheet.create({
  box: { ...inRow, gap: 12, padding: 14, borderRadius: 12, backgroundColor: color.surface },
  add: { gap: 8 },
  content: { ...inRow, flex: 1, flexWrap: 'wrap', gap: 8 },
  strong: { fontSize: 14, fontWeight: '700', color: color.text },
  link: { fontSize: 14, fontWeight: '600', color: color.blueInk },
  hint: { marginTop: 6, fontSize: 12, lineHeight: 17, color: color.muted },
})
