/*
 * Asks the user to confirm a site before it opens. The host of the given URL is looked up in the
 * catalogue, and a match supplies the logo, category, slogan and, if the caller gave none, the
 * name. Nothing is opened here: both buttons and the back arrow only call the parent.
 */
import { ScrollView, StyleSheet, View } from 'react-native'
import { isChinese, useI18n, useT } from '../../i18n/i18n'
import { truncateStart } from '../../platform/truncateStart'
import { WalletHeader } from '../../ui/headers'
import { Heading, Text } from '../../ui/Text'
import { inRow, S } from '../../ui/theme'
import { tc } from '../../ui/tradePalette'
import { GradientButton } from '../../ui/walletKit'
import { dappCatalog, dappHost } from '../catalogue'
import { DappLogo } from '../DappLogo'

type Props = {
  url: string
  /**
   * Takes precedence over the catalogue name, so the heading may differ from it; the host is shown
   * below in either case.
   */
  name?: string
  onCancel(): void
  onOpen(): void
}

/** Shown before an unknown site opens. Names the site and warns about the risks. */
export function StartPage({ url, name, onCancel, onOpen }: Props) {
  const t = useT()
  const { lang } = useI18n()
  const host = dappHost(url)
  // Compares hosts instead of whole URLs, so a deep link into a listed site still finds its entry.
  // Stays undefined for an unlisted site, which then gets no category tag.
  const entry = dappCatalog().find((dapp) => dappHost(dapp.url) === host)
  // Falls through on null and undefined, not on an empty string, so a caller without a name should
  // omit it.
  const title = name ?? entry?.name ?? host
  const translated = t(entry?.slogan ?? '')
  // The slogan itself is the translation key, so getting the same text back means that no
  // translation exists, except in Chinese, where that text is already right. Without an entry the
  // comparison is with undefined, which counts as translated.
  const isTranslated = isChinese(lang) || translated !== entry?.slogan
  // An untranslated slogan falls back to the English one, and to the original text if that is
  // missing or empty.
  const slogan = isTranslated ? translated : entry?.sloganEn || translated

  return (
    <View style={S.screen}>
      <WalletHeader title={t('打开 DApp')} onBack={onCancel} />
      <ScrollView contentContainerStyle={styles.body}>
        <DappLogo url={url} name={title} logo={entry?.logo} size={72} />
        <Heading numberOfLines={2} style={styles.name}>
          {title}
        </Heading>
        <View style={styles.site}>
          {!!entry?.category && (
            <Text style={[styles.tag, { color: tc.chipText, backgroundColor: tc.chipBg }]}>
              {t(entry.category)}
            </Text>
          )}
          <Text {...truncateStart} style={[truncateStart.style, styles.host]}>
            {host}
          </Text>
        </View>
        {!!slogan && <Text style={styles.slogan}>{slogan}</Text>}
        <View style={[styles.risk, { backgroundColor: tc.sellTint }]}>
          <Text style={styles.riskTitle}>{t('风险提示')}</Text>
          <Text style={styles.riskText}>
            {t(
              '这是第三方 DApp,Vexley 不对其内容与安全负责。在 DApp 内的「授权(approve)」与「签名」可能转移你的资产,请务必确认网址来源可信、看清每一笔交易内容再确认。',
            )}
          </Text>
        </View>
      </ScrollView>
      <View style={styles.buttons}>
        <Text role="button" onPress={onCancel} style={[styles.cancel, { color: tc.sub }]}>
          {t('取消')}
        </Text>
        <GradientButton label={t('继续打开')} onPress={onOpen} style={styles.open} />
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  body: { alignItems: 'center', paddingHorizontal: 20, paddingTop: 40, paddingBottom: 20 },
  name: { fontSize: 22, fontWeight: '800', textAlign: 'center', marginTop: 16, color: tc.text },
  site: { ...inRow, gap: 8, marginTop: 8, maxWidth: '100%' },
  tag: {
    fontSize: 12,
    fontWeight: '600',
    borderRadius: 8,
    paddingHorizontal: 8,
    paddingVertical: 3,
  },
  host: { flexShrink: 1, fontSize: 14, color: tc.sub },
  slogan: { fontSize: 14, marginTop: 10, textAlign: 'center', color: tc.sub },
  risk: { alignSelf: 'stretch', borderRadius: 14, padding: 16, marginTop: 32 },
  riskTitle: { fontSize: 15, fontWeight: '700', marginBottom: 6, color: tc.sellOnTint },
  riskText: { fontSize: 14, lineHeight: 21, color: tc.text },
  buttons: { ...inRow, gap: 12, padding: 16 },
  cancel: { flex: 1, fontSize: 16, fontWeight: '700', textAlign: 'center', paddingVertical: 16 },
  open: { flex: 2 },
})
