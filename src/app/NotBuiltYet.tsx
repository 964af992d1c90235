/*
 * Renders a placeholder screen with a back button, the current route's name and a translated note
 * that the page is under construction.
 */
import { useNavigation, useRoute } from '@react-navigation/native'
import { View } from 'react-native'
import { useT } from '../i18n/i18n'
import { BackButton } from '../ui/BackButton'
import { Text } from '../ui/Text'
import { S, theme } from '../ui/theme'

/** Stands where a screen is still to come: names it and leads back. */
export function NotBuiltYet() {
  const t = useT()
  const navigation = useNavigation()
  // The heading is the route's own name, shown untranslated, so the same component can stand
  // behind different routes without any props.
  const { name } = useRoute()

  return (
    <View style={S.screen}>
      <View style={{ height: 52, justifyContent: 'center', paddingHorizontal: 12 }}>
        <BackButton onPress={() => navigation.goBack()} />
      </View>
      <View
        style={{ flex: 1, alignItems: 'center', justifyContent: 'center', gap: 8, padding: 24 }}
      >
        <Text style={{ fontFamily: theme.ff.bold, fontSize: 20, color: theme.color.text }}>
          {name}
        </Text>
        <Text style={S.emptyText}>{t('这个页面还在建设中')}</Text>
      </View>
    </View>
  )
}
