import AsyncStorage from '@react-native-async-storage/async-storage'
import { cacheKey } from '../../account/sessionCache'

// The transaction of a withdrawal, kept from the signature until the service knows of it. A store
// that fails costs at most another report.
const keyOf = (claimId: number) => cacheKey.withdrawals + claimId

export const keepClaimHash = (claimId: number, txHash: string): Promise<void> =>
  AsyncStorage.setItem(keyOf(claimId), txHash).catch(() => {})

export const keptClaimHash = (claimId: number): Promise<string | null> =>
  AsyncStorage.getItem(keyOf(claimId)).catch(() => null)

export const dropClaimHash = (claimId: number): Promise<void> =>
  AsyncStorage.removeItem(keyOf(claimId)).catch(() => {})
