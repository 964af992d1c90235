/*
 * Follows or unfollows a trader, then notifies the feed store once the request succeeds.
 */
import { Radar } from '../../../api/social'
import { useFeed } from '../../kit/useFeed'

export async function followTrader(traderId: number, on: boolean) {
  await (on ? Radar.follow : Radar.unfollow)(traderId)
  useFeed.getState().followsChanged()
}
