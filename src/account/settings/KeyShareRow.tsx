/*
 * Explains in a folded row how the active wallet's key is kept. The wallet's scheme picks one of
 * two texts: a whole private key gets a single paragraph, while the others get the list of three
 * shares and the rule that two of them sign together. The features below follow the same choice,
 * with the line about verifying transfers shared by both.
 */
import { StyleSheet, View } from 'react-native'
import { useT } from '../../i18n/i18n'
import { Icon, type IconName } from '../../ui/Icon'
import { CollapsedRow } from '../../ui/rows'
import { Text } from '../../ui/Text'
import { color, disc, ff, inRow } from '../../ui/theme'
import { WHOLE_KEY } from '../devices/SecurityInfo'
import { useSession } from '../session'

/** Explains where the shares of the active wallet's key are stored. */
export function KeyShareRow() {
  const t = useT()
  // Without an active wallet this is false, so the text about shares is shown.
  const hasWholeKey = useSession(({ wallet }) => wallet?.scheme === 'privatekey')

  return (
    <CollapsedRow title={t(hasWholeKey ? '私钥钱包' : 'MPC 非托管架构')} note={t('非托管')}>
      {hasWholeKey ? (
        <Text style={styles.text}>{t(WHOLE_KEY)}</Text>
      ) : (
        <>
          <Text style={styles.about}>DKLS23 · MPC 2 / 3</Text>
          <Text style={styles.text}>
            {t('你的私钥被拆成多个分片,从不以完整形态出现在任何一处。')}
          </Text>
          <ShardRow number={1} title={t('本机安全区')} place="Secure Enclave / Keychain" />
          <ShardRow number={2} title={t('服务端分片')} place={t('Zelvian 服务器')} />
          <ShardRow number={3} title={t('云端恢复片')} place={t('端到端加密备份')} />
          <Text style={styles.about}>{t('任意 2 片协作即可签名,单独一片无法动用资产。')}</Text>
        </>
      )}

      <View style={styles.features}>
        <SecFeat icon="verified" text={t('每一笔转账都需 Face ID / 生物识别验证。')} />
        {!hasWholeKey && (
          <>
            <SecFeat icon="shield" text={t('完整私钥永不组装,服务端无法单独动用你的资产。')} />
            <SecFeat
              icon="refresh"
              text={t('换手机时,用恢复码加邮箱,或用旧手机扫码,把密钥带过去。')}
            />
          </>
        )}
      </View>
    </CollapsedRow>
  )
}

/**
 * One numbered share: what it is, and below that where it is kept. The text column takes the
 * remaining width, so long places wrap beside the ring instead of pushing it away.
 */
function ShardRow({ number, title, place }: { number: number; title: string; place: string }) {
  return (
    <View style={styles.line}>
      <View style={styles.ring}>
        <Text style={styles.number}>{number}</Text>
      </View>
      <View style={{ flex: 1 }}>
        <Text style={styles.shard}>{title}</Text>
        <Text style={styles.about}>{place}</Text>
      </View>
    </View>
  )
}

/**
 * One feature with its icon. Aligning to the top overrides the row's default, which keeps the icon
 * beside the first line when the text wraps.
 */
function SecFeat({ icon, text }: { icon: IconName; text: string }) {
  return (
    <View style={[styles.line, { alignItems: 'flex-start' }]}>
      <Icon name={icon} size={18} color={color.primary} />
      <Text style={[styles.about, { flex: 1 }]}>{text}</Text>
    </View>
  )
}

/**
 * The line style is shared by ShardRow and SecFeat, so a change to its gap moves both lists.
 */
const styles = StyleSheet.create({
  text: { fontSize: 14, lineHeight: 20, color: color.text },
  about: { fontSize: 13, lineHeight: 18, color: color.muted },
  line: { ...inRow, gap: 12 },
  ring: { ...disc(26), borderWidth: 1.5, borderColor: color.primary },
  number: { fontFamily: ff.bodySemi, fontSize: 13, color: color.blueInk },
  shard: { fontFamily: ff.bodySemi, fontSize: 14, color: color.text },
  features: { gap: 10, paddingTop: 12, borderTopWidth: 1, borderTopColor: color.border },
})
