import { useState } from 'react'
import { Pressable, ScrollView, StyleSheet, View } from 'react-native'
import { useT } from '../../i18n/i18n'
import { Icon } from '../../ui/Icon'
import { Sheet } from '../../ui/Sheet'
import { Text } from '../../ui/Text'
import { TR, useTradeColors } from '../../ui/tradePalette'
import { AiIntentBanner } from './AiIntentBanner'
import { AnswerButtons } from './AnswerButtons'
import { DetailRow } from './DetailRow'
import { SiteHeader } from './SiteHeader'
import type { OpenRequest } from './signingDesk'
import { TransactionDetails } from './TransactionDetails'

type Props = {
  open: Pick<OpenRequest, 'request' | 'host' | 'status'>
  onAnswer(agreed: boolean): void
}

/** The last look before the wallet signs for a page. */
export function ConfirmSheet({ open, onAnswer }: Props) {
  const t = useT()
  const tc = useTradeColors()
  const [hasRead, setHasRead] = useState(false)
  const { request, host, status } = open
  const { title, headline, rows, tx, vxIntent, danger, needAck } = request

  return (
    <Sheet visible title={t('确认请求')} onClose={() => onAnswer(false)} keepOpen>
      <SiteHeader host={host} title={title} subtitle={`${t('来源')} ${host || t('未知网站')}`} />
      <ScrollView style={{ flexShrink: 1 }} testID="request-details">
        {vxIntent?.source === 'vexley-ai' && <AiIntentBanner intent={vxIntent} />}
        {!!headline && (
          <Text style={[styles.headline, { color: danger ? tc.sell : tc.text }]}>{headline}</Text>
        )}
        {tx && <TransactionDetails transaction={tx} />}
        {rows.map(({ k, v, warn, isSentence }, index) => (
          // Rows never move, and two may be alike.
          <DetailRow
            key={`${index} ${k}`}
            label={k}
            value={v}
            warn={warn}
            form={isSentence ? 'sentence' : undefined}
          />
        ))}
        <Text style={[styles.note, { color: tc.sub }]}>
          {t('确认后需 Face ID。请看清来源 dApp 与上述内容,授权/签名可能转移你的资产。')}
        </Text>
      </ScrollView>
      {needAck && (
        <Pressable
          role="checkbox"
          aria-checked={hasRead}
          onPress={() => setHasRead(!hasRead)}
          style={[styles.ack, { borderColor: tc.sell, backgroundColor: tc.sellTint }]}
        >
          <View
            style={[styles.tick, { borderColor: tc.sell }, hasRead && { backgroundColor: tc.sell }]}
          >
            {hasRead && <Icon name="check" size={14} color={tc.onBlue} />}
          </View>
          <Text style={[styles.ackText, { color: tc.text }]}>
            {t('我已看清上面的风险,确认要签名')}
          </Text>
        </Pressable>
      )}
      <AnswerButtons
        yes={t('确认')}
        no={t('取消')}
        busy={status === 'signing'}
        disabled={needAck && !hasRead}
        onAnswer={onAnswer}
      />
    </Sheet>
  )
}

const styles = StyleSheet.create({
  headline: {
    marginVertical: 12,
    fontSize: 24,
    lineHeight: 31,
    fontWeight: '800',
    textAlign: 'center',
  },
  note: { marginTop: 12, fontSize: 12, lineHeight: 18 },
  ack: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    marginTop: 12,
    padding: 12,
    borderWidth: 1,
    borderRadius: TR.radius.card,
  },
  ackText: { flex: 1, fontSize: 14, lineHeight: 20, fontWeight: '600' },
  tick: {
    width: 22,
    height: 22,
    alignItems: 'center',
    justifyContent: 'center',
    borderWidth: 2,
    borderRadius: 6,
  },
})
