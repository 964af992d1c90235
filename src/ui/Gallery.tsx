/*
 * Renders a scrolling page of titled sections that show the kit's components in several variants,
 * with sample data and handlers that mostly just show a toast. Its state lives in `Gallery`: which
 * of two sheets is open, the value of a switch, and a choice shared by two segment controls.
 * Buttons on the page set the sheet state, and the two sheets, placed after the scroll view, each
 * compare it with their own key. `Section` and `Tile` only lay out samples, and `showAlert` serves
 * both a page button and the long sheet.
 */
import { type ReactNode, useState } from 'react'
import { ScrollView, StyleSheet, View } from 'react-native'
import { Alert } from '../platform/alert'
import { Avatar, CartoonAvatar, ProfileAvatar } from './Avatar'
import { BackButton } from './BackButton'
import { KorriGradient, KorriHalo, KorriMark } from './brandGraphics'
import { WalletHeader } from './headers'
import { Icon } from './Icon'
import { iconDrawings } from './iconDrawings'
import { MenuRow } from './MenuRow'
import { Note } from './Note'
import { PillButton } from './PillButton'
import { Row, Rows, SwitchRow } from './rows'
import { Sheet } from './Sheet'
import { Segmented, Segments } from './segments'
import { Text } from './Text'
import { TextInput } from './TextInput'
import { color, ff, inRow, S } from './theme'
import { toast } from './toast'
import { tc } from './tradePalette'
import { FieldLabel, GradientButton, SelectRow, st, ZelvCard } from './walletKit'

/**
 * `as const` keeps the keys as the literals 'day' and 'week' instead of `string`, to match the
 * type of the `part` state that is passed along with them. A new key has to be added to that type
 * as well.
 */
const parts = [
  { key: 'day', label: 'Day' },
  { key: 'week', label: 'Week' },
] as const

/**
 * Everything of the kit on one page, for developers only, in plain English. Children add what other
 * folders draw, such as logos.
 */
export function Gallery({ children, onBack }: { children?: ReactNode; onBack?: () => void }) {
  // Undefined means that no sheet is open. With one value instead of two flags, the sheets can't
  // both be visible: setting 'long' makes `sheet === 'short'` false in the same render.
  const [sheet, setSheet] = useState<'short' | 'long'>()
  const [isOn, setOn] = useState(true)
  // Drives both `Segments` and `Segmented`, so a choice in one also shows in the other. Choosing
  // 'Week' in either passes 'week' to both.
  const [part, setPart] = useState<'day' | 'week'>('day')
  // Closes whichever sheet is open. The sample menu row uses it too, as a handler without effect:
  // while no sheet is open, the state is already undefined.
  const close = () => setSheet(undefined)

  // The icon tiles come from the keys of `iconDrawings`, so a new drawing appears here without a
  // change to this page. The tiles after them cover what the keys alone don't: the two filled
  // forms, and a name without a drawing, for which `Icon` draws a dot. Texts and seeds double as
  // React keys, so they must be unique within their list. The long sheet's rows meet this by their
  // number, from 'Row 1' for index 0 to 'Row 40' for index 39.
  return (
    <View style={st.screen}>
      <WalletHeader
        title="Gallery"
        onBack={onBack ?? (() => toast('Back'))}
        right={<Icon name="more" />}
      />
      <ScrollView contentContainerStyle={styles.page}>
        <Section title="Icons">
          {Object.keys(iconDrawings).map((name) => (
            <Tile key={name} label={name}>
              <Icon name={name} size={28} />
            </Tile>
          ))}
          <Tile label="like, filled">
            <Icon name="like" size={28} color={color.red} filled />
          </Tile>
          <Tile label="verified, filled">
            <Icon name="verified" size={28} color={color.primary} filled />
          </Tile>
          <Tile label="(unknown)">
            <Icon name="no such icon" size={28} />
          </Tile>
        </Section>

        <Section title="Brand">
          {(['flame', 'white', 'mono', 'badge'] as const).map((variant) => (
            <Tile key={variant} label={variant}>
              <View style={variant === 'white' && styles.dark}>
                <KorriMark size={60} variant={variant} color={color.purple} />
              </View>
            </Tile>
          ))}
          {(['diagonal', 'horizontal', 'vertical'] as const).map((dir) => (
            <Tile key={dir} label={dir}>
              <View style={styles.shape}>
                <KorriGradient dir={dir} />
              </View>
            </Tile>
          ))}
          <Tile label="halo">
            <View style={styles.shape}>
              <KorriHalo />
            </View>
          </Tile>
        </Section>

        <Section title="Avatars">
          {['w', '1', 'abc', 'guest', 'a@b.c', '42', '7', 'x'].map((seed) => (
            <CartoonAvatar key={seed} seed={seed} size={56} />
          ))}
          <ProfileAvatar seed="w" />
          <Avatar seed="w" />
        </Section>

        <Section title="Text">
          <View style={styles.column}>
            {Object.entries(ff).map(([role, fontFamily]) => (
              <Text key={role} style={{ fontFamily, fontSize: 18 }}>
                {role}: 1,234.56 USDT
              </Text>
            ))}
            {(['400', '500', '600', '700', '800'] as const).map((fontWeight) => (
              <Text key={fontWeight} style={{ fontWeight, fontSize: 18 }}>
                Weight {fontWeight}: 1,234.56 USDT
              </Text>
            ))}
          </View>
        </Section>

        <Section title="Buttons">
          <View style={styles.column}>
            <GradientButton label="Confirm" onPress={() => toast('Confirmed')} />
            <GradientButton label="Buy" tone="buy" onPress={() => toast('Bought')} />
            <GradientButton label="Sell" tone="sell" onPress={() => toast('Sold')} />
            <GradientButton label="Disabled" disabled />
            <GradientButton label="Loading" loading />
            <GradientButton label="Quiet" tone="quiet" />
            <GradientButton label="Quiet, in red" tone="quietSell" />
            <GradientButton label="Low, with an icon" icon="copy" height={42} />
            <BackButton onPress={() => toast('Back')} />
            <PillButton label="In a list" icon="user-plus" onPress={() => toast('Followed')} />
            <PillButton quiet label="Done already" icon="check" onPress={() => toast('Again')} />
            <PillButton large label="On its own" onPress={() => toast('Followed')} />
          </View>
        </Section>

        <Section title="Menus and choices">
          <View style={styles.column}>
            <Rows title="Of a menu or of settings">
              <Row icon="bell" title="News" count={3} onPress={() => toast('News')} />
              <Row title="Currency" value="USD" onPress={() => toast('Currency')} />
              <SwitchRow title="Mute" note="Until it is turned off" value={isOn} onChange={setOn} />
            </Rows>
            <MenuRow icon="qr" title="My code" subtitle="Shown to friends" onPress={close} />
            <Segments value={part} options={parts} onChange={setPart} />
            <Segmented value={part} options={parts} onChange={setPart} />
            <Note icon="gift" text="Nothing here yet" />
          </View>
        </Section>

        <Section title="Fields">
          <View style={styles.column}>
            <ZelvCard>
              <FieldLabel>Network</FieldLabel>
              <SelectRow
                left={<KorriMark size={24} variant="badge" />}
                text="Ethereum"
                onPress={() => setSheet('short')}
              />
            </ZelvCard>
            <TextInput placeholder="Type here" style={S.input} />
          </View>
        </Section>

        <Section title="Sheets, toasts and alerts">
          <View style={styles.column}>
            <GradientButton label="Short sheet" onPress={() => setSheet('short')} />
            <GradientButton label="Long sheet" onPress={() => setSheet('long')} />
            <GradientButton label="Toast" onPress={() => toast('Copied to the clipboard')} />
            <GradientButton
              label="Long toast"
              onPress={() =>
                toast('A longer message takes as many lines as it needs and stays a while', 4000)
              }
            />
            <GradientButton label="Alert" onPress={showAlert} />
          </View>
        </Section>

        {children}
      </ScrollView>

      <Sheet
        visible={sheet === 'short'}
        onClose={close}
        title="Confirm transfer"
        contextLabel="Ethereum"
        cta="Confirm"
        onCta={() => toast('A toast above the sheet')}
      >
        <ZelvCard style={{ backgroundColor: tc.surface }}>
          <Text>A panel with a button at its foot.</Text>
        </ZelvCard>
      </Sheet>
      <Sheet
        visible={sheet === 'long'}
        onClose={close}
        title="A title that is too long for its single line"
        scroll
        cta="Alert above the sheet"
        onCta={showAlert}
        ctaTone="sell"
      >
        {Array.from({ length: 40 }, (_, i) => `Row ${i + 1}`).map((row) => (
          <Text key={row} style={styles.row}>
            {row}
          </Text>
        ))}
      </Sheet>
    </View>
  )
}

/**
 * Needs nothing from the component's state, so it stands outside and is passed as it is to the
 * page's button and to the long sheet's `onCta`. It doesn't close the sheet first, so the alert is
 * requested while that sheet is still open.
 */
function showAlert() {
  // Only a sample: 'Delete' shows a toast and touches no wallet. 'Cancel' has no `onPress`, so
  // choosing it runs no code from here.
  Alert.alert('Delete this wallet?', 'This cannot be undone.', [
    { text: 'Cancel', style: 'cancel' },
    { text: 'Delete', style: 'destructive', onPress: () => toast('Deleted') },
  ])
}

/**
 * Lays its children out in a wrapping row, which suits small tiles. Samples that need the full
 * width are put into `styles.column` by the caller, whose width of 100% gives them a line of their
 * own.
 */
function Section({ title, children }: { title: string; children: ReactNode }) {
  // The outer view makes the title and its samples a single child of the page, so the page's gap
  // of 24 separates whole sections and not a title from its samples.
  return (
    <View>
      <Text style={st.sectionLabel}>{title}</Text>
      <View style={styles.tiles}>{children}</View>
    </View>
  )
}

/**
 * Has a fixed width of 80, so samples line up across rows however long their captions are. The
 * widest samples put into it, the 72 wide shapes, still fit.
 */
function Tile({ label, children }: { label: string; children: ReactNode }) {
  return (
    <View style={styles.tile}>
      {children}
      <Text style={styles.label}>{label}</Text>
    </View>
  )
}

/**
 * On a page 360 wide, the padding leaves 328, so three tiles fit in a row (3 × 80 + 2 × 10 = 260)
 * and a fourth, needing 350, wraps. `shape` gives the gradients and the halo their size, as they
 * get none by props, and clips them to its round corners.
 */
const styles = StyleSheet.create({
  page: { padding: 16, gap: 24, paddingBottom: 80 },
  tiles: { ...inRow, flexWrap: 'wrap', gap: 10 },
  tile: { width: 80, alignItems: 'center', gap: 4, paddingVertical: 6 },
  label: { fontSize: 10, color: color.muted, textAlign: 'center' },
  column: { width: '100%', gap: 10 },
  shape: { width: 72, height: 72, borderRadius: 16, overflow: 'hidden' },
  dark: { backgroundColor: color.primaryH, borderRadius: 12 },
  row: { paddingVertical: 12 },
})
