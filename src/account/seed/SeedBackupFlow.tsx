/*
 * Shows a recovery phrase to be written down and checks the copy with a quiz. SeedBackupFlow goes
 * from a covered phrase to the visible words and then to Verify, whose button calls onDone once
 * the picked words are right. Two states decide the step: a quiz, if set, replaces the phrase, and
 * going back clears it. ShownPhrase is the shorter path without cover or quiz, for callers that
 * have put their own gate in front.
 */
import { useState } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import { useT } from '../../i18n/i18n'
import { useScreenGuard } from '../../platform/useScreenGuard'
import { ErrorText } from '../../ui/ErrorText'
import { LinkButton } from '../../ui/LinkButton'
import { OneLine, Text } from '../../ui/Text'
import { color, ff, inRow, S, theme } from '../../ui/theme'
import { GradientButton } from '../../ui/walletKit'
import { DangerBox, TapToReveal } from '../reveal/revealKit'
import { cardText } from '../sheetKit'
import { drawQuiz, type Question, wordsOf } from './quiz'

type Props = {
  mnemonic: string
  /** Called after the user has passed the quiz. */
  onDone: () => void
}

/** Shows a recovery phrase, then asks for some of its words. */
export function SeedBackupFlow({ mnemonic, onDone }: Props) {
  // Called before the early return below, so it stays in effect during the quiz as well, whose
  // choices are words of the phrase.
  useScreenGuard()
  // Stays true during the quiz, so going back from Verify shows the words at once, without the
  // cover.
  const [revealed, setRevealed] = useState(false)
  // The questions are kept in state because drawing them while rendering would change them on each
  // render. Going back clears them, so the next attempt gets a new draw.
  const [quiz, setQuiz] = useState<Question[]>()

  // An empty list is truthy, so a phrase with fewer than six words still opens Verify. Its done
  // button stays disabled there, and the link leads back.
  if (quiz) {
    return <Verify quiz={quiz} onDone={onDone} onBack={() => setQuiz(undefined)} />
  }
  return (
    <Phrase
      words={wordsOf(mnemonic)}
      revealed={revealed}
      onReveal={() => setRevealed(true)}
      onNext={() => setQuiz(drawQuiz(mnemonic))}
    />
  )
}

function PhraseWarning() {
  const t = useT()
  return (
    <DangerBox
      lines={[
        t('助记词是恢复钱包的唯一凭证,请离线抄写在纸上妥善保管。'),
        t('一旦丢失或泄露,资产将永久损失,任何人都无法帮你找回。'),
        t('切勿截图或录屏,勿发送、勿告诉任何人。'),
      ]}
    />
  )
}

/**
 * The index is the key because a phrase may repeat a word. The numbers start at 1, like the badges
 * in the quiz, so both refer to the same place on the user's paper.
 */
function Words({ words }: { words: string[] }) {
  return (
    <View style={styles.grid} testID="seed-words">
      {words.map((word, index) => (
        <View key={index} style={styles.word}>
          <Text style={styles.number}>{index + 1}</Text>
          <Text style={styles.wordText}>{word}</Text>
        </View>
      ))}
    </View>
  )
}

/** Shows the phrase after the user has authenticated. */
export function ShownPhrase({ mnemonic, onDone }: { mnemonic: string; onDone: () => void }) {
  const t = useT()
  useScreenGuard()
  return (
    <View style={S.card}>
      <Text style={cardText.title}>{t('查看助记词')}</Text>
      <PhraseWarning />
      <Words words={wordsOf(mnemonic)} />
      <GradientButton label={t('完成')} onPress={onDone} testID="seed-close" />
    </View>
  )
}

/**
 * Until revealed is true, the words aren't rendered at all, so the cover has nothing behind it.
 */
function Phrase(props: {
  words: string[]
  revealed: boolean
  onReveal: () => void
  onNext: () => void
}) {
  const t = useT()
  return (
    <View style={S.card}>
      <Text style={cardText.title}>{t('备份你的助记词')}</Text>
      <PhraseWarning />
      {props.revealed ? (
        <>
          <Words words={props.words} />
          <Text style={[cardText.small, { marginTop: 0, marginBottom: 14 }]}>
            {t('钱包已创建完成。换手机时,只有这组助记词能找回它。')}
          </Text>
          <GradientButton
            label={t('我已抄好,下一步验证')}
            onPress={props.onNext}
            testID="seed-next"
          />
        </>
      ) : (
        <TapToReveal
          text={t('确认周围无人偷窥后再显示助记词。')}
          action={t('我已知晓风险,显示助记词')}
          onPress={props.onReveal}
        />
      )}
    </View>
  )
}

function Verify(props: { quiz: Question[]; onDone: () => void; onBack: () => void }) {
  const t = useT()
  const { quiz, onDone, onBack } = props
  // Maps a position in the phrase to the word picked for it. A second pick for the same position
  // replaces the first, so a wrong answer can be corrected in place.
  const [picks, setPicks] = useState<Record<number, string>>({})
  // The length check is needed because every returns true for an empty list, which would let a
  // phrase without questions pass.
  const answered = quiz.length > 0 && quiz.every(({ pos }) => picks[pos] !== undefined)
  // If positions 2, 5 and 9 have picks and only the one for 9 is wrong, answered is true and right
  // is false: the error appears and the button stays disabled. While a pick is missing, no error
  // appears, so the user can't test words one by one.
  const right = answered && quiz.every(({ pos, correct }) => picks[pos] === correct)

  return (
    <View style={S.card}>
      <Text style={cardText.title}>{t('验证你的备份')}</Text>
      <Text style={cardText.hint}>{t('请按你抄写的助记词,选出下列编号位置对应的单词。')}</Text>
      {quiz.map(({ pos, choices }) => (
        <View key={pos} style={styles.question} testID={`quiz-${pos + 1}`}>
          <View style={styles.badge}>
            <Text style={styles.badgeText}>#{pos + 1}</Text>
          </View>
          {choices.map((word) => {
            // Comparing the words is enough, because drawQuiz gives a question distinct choices.
            // The same fact allows the word to be the key.
            const picked = picks[pos] === word
            return (
              <Pressable
                key={word}
                onPress={() => setPicks((current) => ({ ...current, [pos]: word }))}
                role="radio"
                aria-checked={picked}
                style={[styles.chip, picked && styles.chipOn]}
              >
                <OneLine style={[styles.chipText, picked && { color: '#fff' }]}>{word}</OneLine>
              </Pressable>
            )
          })}
        </View>
      ))}
      <ErrorText
        text={answered && !right && t('选择有误,请对照你抄写的助记词重试。')}
        style={[cardText.wrong, { marginBottom: 12 }]}
      />
      <GradientButton label={t('完成')} onPress={onDone} disabled={!right} testID="seed-done" />
      <LinkButton label={t('返回重新查看助记词')} onPress={onBack} />
    </View>
  )
}

const styles = StyleSheet.create({
  grid: { flexDirection: 'row', flexWrap: 'wrap', gap: 8, marginBottom: 14 },
  word: {
    flexDirection: 'row',
    alignItems: 'center',
    flexBasis: 100, // the longest words have eight letters
    flexGrow: 1,
    gap: 6,
    paddingVertical: 10,
    paddingHorizontal: 8,
    borderRadius: theme.radius.sm,
    backgroundColor: color.surface2,
  },
  number: { minWidth: 15, fontSize: 11, color: color.muted },
  wordText: { fontFamily: ff.bodySemi, fontSize: 14, color: color.text },
  question: { ...inRow, gap: 6, marginBottom: 12 },
  badge: { width: 28 },
  badgeText: { fontFamily: ff.bodySemi, fontSize: 14, color: color.muted },
  chip: {
    flex: 1,
    alignItems: 'center',
    paddingVertical: 11,
    paddingHorizontal: 2,
    borderRadius: theme.radius.md,
    backgroundColor: color.surface2,
  },
  chipOn: { backgroundColor: color.primaryH },
  chipText: { fontFamily: ff.bodySemi, fontSize: 13, color: color.text },
})
