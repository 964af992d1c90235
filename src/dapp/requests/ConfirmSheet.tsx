import { useState } from 'react'
import { ScrollView, StyleSheet } from 'react-native'
import { useT } from '../../i18n/i18n'
import { CheckRow } from '../../ui/CheckRow'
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
        <CheckRow
          on={hasRead}
          label={t('我已看清上面的风险,确认要签名')}
          onToggle={setHasRead}
          color={tc.sell}
          style={[styles.ack, { borderColor: tc.sell, backgroundColor: tc.sellTint }]}
        />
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
  ack: { marginTop: 12, padding: 12, borderWidth: 1, borderRadius: TR.radius.card },
})
