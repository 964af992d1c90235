import AsyncStorage from '@react-native-async-storage/async-storage'
import { cacheKey } from '../../account/sessionCache'

// Stores the transaction hash of a withdrawal until the service knows it. If this fails, the hash is only
// reported later.
const keyOf = (claimId: number) => cacheKey.withdrawals + claimId

export const storeClaimHash = (claimId: number, txHash: string): Promise<void> =>
  AsyncStorage.setItem(keyOf(claimId), txHash).catch(() => {})

export const readClaimHash = (claimId: number): Promise<string | null> =>
  AsyncStorage.getItem(keyOf(claimId)).catch(() => null)

export const dropClaimHash = (claimId: number): Promise<void> =>
  AsyncStorage.removeItem(keyOf(claimId)).catch(() => {})
