/*
 * Filters a mixed list of headings and choices by a typed search and draws what is left, the
 * choices as checkbox rows. The selection belongs to the caller: a tap only reports the key
 * through `onToggle`, and the row changes when a new `chosen` comes back. The search text is the
 * only local state. Each render filters in two passes, first the choices, then the headings that
 * lost all of theirs.
 */
import { type ReactElement, useState } from 'react'
import { FlatList, StyleSheet, type ViewStyle } from 'react-native'
import { useT } from '../../i18n/i18n'
import { ItemRow } from '../../ui/ItemRow'
import { SearchField } from '../../ui/SearchField'
import { Text } from '../../ui/Text'
import { besideKeyboard } from '../../ui/TextInput'
import { Tick } from '../../ui/Tick'
import { S } from '../../ui/theme'
import { ChatAvatar } from '../room/ChatAvatar'
import type { Choice } from './people'

type RowProps = { choice: Choice; isChosen: boolean; onPress: () => void }

export function PickRow({ choice, isChosen, onPress }: RowProps) {
  const t = useT()
  const { name, about, url, person, disabled } = choice
  return (
    <ItemRow
      role="checkbox"
      aria-label={name || t('用户')}
      aria-checked={isChosen}
      disabled={disabled}
      onPress={onPress}
      face={
        <>
          <Tick round on={isChosen} />
          <ChatAvatar size={40} url={url} person={person} />
        </>
      }
      title={name || t('用户')}
      about={about}
      style={{ paddingVertical: 8, opacity: disabled ? 0.5 : 1 }}
    />
  )
}

/**
 * Headings serve as their own list keys next to the keys of the choices, so a heading must occur
 * once and differ from every `key`.
 */
type Props = {
  /** Choices and headings. Headings are source texts, and hidden if their section is empty. */
  choices: readonly (string | Choice)[]
  chosen: readonly string[]
  onToggle: (key: string) => void
  placeholder: string
  /** Renders the state without any results. */
  renderEmpty: (isSearch: boolean) => ReactElement
  searchStyle?: ViewStyle
  style?: ViewStyle
}

/** A list of people or chats to select, with a search. */
export function PickList({ choices, chosen, onToggle, placeholder, renderEmpty, ...look }: Props) {
  const t = useT()
  const [typed, setTyped] = useState('')
  const query = typed.trim().toLowerCase()
  // Headings pass this step untouched. An empty query keeps every choice, because each text
  // includes the empty text.
  const found = choices.filter(
    (choice) =>
      typeof choice === 'string' ||
      `${choice.name} ${choice.person?.handle ?? ''}`.toLowerCase().includes(query),
  )
  // Drops a heading that is followed by another heading or by the end, where the missing entry
  // counts as an empty text. ['A', 'B', x] becomes ['B', x].
  const rows = found.filter(
    (choice, index) => typeof choice !== 'string' || typeof (found[index + 1] ?? '') !== 'string',
  )
  return (
    <>
      <SearchField
        value={typed}
        onChangeText={setTyped}
        placeholder={placeholder}
        style={look.searchStyle}
      />
      <FlatList
        data={rows}
        extraData={chosen}
        keyExtractor={(row) => (typeof row === 'string' ? row : row.key)}
        {...besideKeyboard}
        showsVerticalScrollIndicator={false}
        contentContainerStyle={look.style}
        ListEmptyComponent={renderEmpty(query !== '')}
        renderItem={({ item }) =>
          typeof item === 'string' ? (
            <Text style={styles.heading}>{t(item)}</Text>
          ) : (
            <PickRow
              choice={item}
              isChosen={chosen.includes(item.key)}
              onPress={() => onToggle(item.key)}
            />
          )
        }
      />
    </>
  )
}

const styles = StyleSheet.create({
  heading: { ...S.hint, fontWeight: '600', marginTop: 10, marginBottom: 4 },
})
