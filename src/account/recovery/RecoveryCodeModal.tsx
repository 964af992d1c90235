/*
 * Shows the session's pending recovery code in a dialog until the user confirms it. A soft code
 * needs one tap; any other code needs a tick and then two randomly drawn groups of it typed back.
 * CodeDialog holds all the state, so the tick, the drawn pair and the typed text survive moving
 * between the two steps, while ShowCode and VerifyCode only render it and report back. Both ways
 * out lead through close, which waits up to a second for the result to be stored and then clears
 * the pending code, and that removes the dialog.
 */
import { type ComponentRef, useRef, useState } from 'react'
import { ScrollView, StyleSheet, View } from 'react-native'
import { fmtT, useT } from '../../i18n/i18n'
import { wait } from '../../platform/durations'
import { DialogCard } from '../../ui/DialogCard'
import { LinkButton } from '../../ui/LinkButton'
import { Text } from '../../ui/Text'
import type { TextInput } from '../../ui/TextInput'
import { color, S } from '../../ui/theme'
import { GradientButton } from '../../ui/walletKit'
import { CodeToKeep, WrittenDown } from '../backup/CodeToKeep'
import { SecretField } from '../secrets/SecretField'
import { useSession } from '../session'
import { cardText } from '../sheetKit'
import { codeGroups, drawPair, groupsMatch, type Pair } from './codeGroups'

/** Shows a new recovery code once, then checks that the user has written it down. */
export function RecoveryCodeModal() {
  const code = useSession((session) => session.pendingShowCode)
  // The key resets the dialog for each code.
  return code ? <CodeDialog key={code} code={code} /> : null
}

function CodeDialog({ code }: { code: string }) {
  const soft = useSession((session) => session.pendingShowCodeSoft)
  const setPendingShowCode = useSession((session) => session.setPendingShowCode)
  const [step, setStep] = useState<'show' | 'verify'>('show')
  const [acknowledged, setAcknowledged] = useState(false)
  // Undefined until the user first leaves the code page, then kept. Going back to look at the code
  // therefore doesn't change which groups are asked for.
  const [pair, setPair] = useState<Pair>()
  const [typed, setTyped] = useState<readonly [string, string]>(['', ''])
  const [mismatch, setMismatch] = useState(false)

  const groups = codeGroups(code)
  // Computed on each render, so it turns true as soon as both groups are right, even before a
  // submit. With the groups ABCD, EFGH, JKLM and the pair [1, 2], typing "efgh" and "jklm"
  // matches.
  const matched = !!pair && groupsMatch(groups, pair, typed)
  const close = async () => {
    // Wait until this is stored, or a reload would show the dialog again. But don't wait longer than a
    // second.
    const pause = wait(1000)
    // A soft code skips the second step, so it is reported with false: seen, but not proved by
    // typing.
    await Promise.race([useSession.getState().recoveryCodeSeen(matched), pause])
    setPendingShowCode(null)
  }
  // Keeps the typed text, so the user finds the fields as they were.
  const backToCode = () => {
    setMismatch(false)
    setStep('show')
  }

  // Answers the dialog's own request to close. On the first step of a code that must be checked it
  // does nothing, unless the groups typed earlier already match, so the dialog can't be dismissed
  // by accident.
  const onBack = () => {
    if (soft || matched) void close()
    else if (step === 'verify') backToCode()
  }

  return (
    <DialogCard secret keepOpen onClose={onBack}>
      {step === 'show' || !pair ? (
        <ShowCode
          code={code}
          soft={soft}
          acknowledged={acknowledged}
          setAcknowledged={setAcknowledged}
          onDone={() => {
            if (soft) return void close()
            // A code of four groups gives two different indexes from 0 to 3, the lower one first.
            // A code with a single group gives [0, 0], and then both fields ask for that group.
            setPair(pair ?? drawPair(groups.length))
            setStep('verify')
          }}
        />
      ) : (
        <VerifyCode
          pair={pair}
          typed={typed}
          mismatch={mismatch}
          onType={(next) => {
            // The red border and the message belong to the last submit, so the next edit removes
            // them.
            setMismatch(false)
            setTyped(next)
          }}
          onSubmit={() => (matched ? void close() : setMismatch(true))}
          onBack={backToCode}
        />
      )}
    </DialogCard>
  )
}

function ShowCode(props: {
  code: string
  soft: boolean
  acknowledged: boolean
  setAcknowledged: (on: boolean) => void
  onDone: () => void
}) {
  const t = useT()
  const { code, soft, acknowledged } = props

  return (
    <ScrollView>
      <Text style={cardText.title}>{t('请抄写你的恢复码')}</Text>
      <CodeToKeep code={code} />
      <View style={{ marginTop: 20 }}>
        {soft ? (
          <>
            <Text style={styles.loss}>
              {t('如果手机丢了,而你没有这个恢复码,谁也找不回你的钱。')}
            </Text>
            <GradientButton label={t('我知道了')} onPress={props.onDone} testID="recovery-done" />
            <Text style={styles.note}>
              {t('没抄下来?稍后可以在「设置 - 备份恢复码」里换一个新的。')}
            </Text>
          </>
        ) : (
          <>
            <WrittenDown checked={acknowledged} onChange={props.setAcknowledged} />
            <GradientButton label={t('下一步')} onPress={props.onDone} disabled={!acknowledged} />
          </>
        )}
      </View>
    </ScrollView>
  )
}

function VerifyCode(props: {
  pair: Pair
  typed: readonly [string, string]
  mismatch: boolean
  onType: (typed: readonly [string, string]) => void
  onSubmit: () => void
  onBack: () => void
}) {
  const t = useT()
  const { pair, typed, mismatch } = props
  // Lets the keyboard's "next" key in the first field move the focus to the second.
  const second = useRef<ComponentRef<typeof TextInput>>(null)

  // The pair counts from 0 and the user from 1, so index 2 is shown as group 3.
  const nameOf = (index: 0 | 1) => fmtT(t('第 {n} 组'), { n: pair[index] + 1 })
  // A plain function that is called, not a component. A component defined here would be a new type
  // on each render, and React would remount the input and drop the focus after each letter.
  const field = (index: 0 | 1) => (
    <View style={{ marginTop: 12 }}>
      <Text style={S.label}>{nameOf(index)}</Text>
      <SecretField
        aria-label={nameOf(index)}
        ref={index === 1 ? second : undefined}
        style={[styles.group, mismatch && { borderColor: color.red }]}
        value={typed[index]}
        onChangeText={(text) => props.onType(index === 0 ? [text, typed[1]] : [typed[0], text])}
        onSubmitEditing={index === 0 ? () => second.current?.focus() : props.onSubmit}
        submitBehavior={index === 0 ? 'submit' : 'blurAndSubmit'}
        returnKeyType={index === 0 ? 'next' : 'done'}
        maxLength={32}
        testID={`recovery-group-${index}`}
      />
    </View>
  )

  return (
    <ScrollView keyboardShouldPersistTaps="handled">
      <Text style={cardText.title}>{t('核对恢复码')}</Text>
      <Text style={styles.note}>
        {fmtT(t('请输入第 {a} 组和第 {b} 组'), { a: pair[0] + 1, b: pair[1] + 1 })}
      </Text>
      {field(0)}
      {field(1)}
      {mismatch && <Text style={cardText.wrong}>{t('不对,请对照抄写的恢复码再输一次')}</Text>}
      <GradientButton
        label={t('完成')}
        onPress={props.onSubmit}
        disabled={typed.some((text) => !text.trim())}
        style={{ marginTop: 20 }}
      />
      <LinkButton label={t('返回查看')} onPress={props.onBack} />
    </ScrollView>
  )
}

const styles = StyleSheet.create({
  loss: { marginBottom: 12, fontSize: 14, lineHeight: 20, color: color.text },
  note: { fontSize: 13, lineHeight: 20, color: color.muted, marginTop: 6 },
  group: { letterSpacing: 2 },
})
