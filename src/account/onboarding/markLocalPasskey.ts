import AsyncStorage from '@react-native-async-storage/async-storage'

const KEY = 'vx_local_pk_emails'

/** Remembers that this device made or restored a passkey of the account. */
export async function markLocalPasskey(email: string) {
  try {
    const emails: string[] = JSON.parse((await AsyncStorage.getItem(KEY)) ?? '[]')
    const address = email.trim().toLowerCase()
    if (emails.includes(address)) return
    await AsyncStorage.setItem(KEY, JSON.stringify([...emails, address]))
  } catch {
    // Nothing depends on this list yet; an unreadable one is left alone.
  }
}
