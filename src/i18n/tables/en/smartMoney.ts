/**
 * Gives English for smart-money channels, trader figures, price alerts, badges and rankings,
 * looked up by the Chinese text. Counts follow a label, as in "Trades: {n}", so the wording fits
 * both 1 and 20 without a plural form. Periods such as 24 hours and 30 days are fixed words in
 * both key and value, not placeholders, so a different period needs a new key. The rise and fall
 * alerts share {symbol} and {price}: BTC and 50000 give "BTC rises above 50000". A price already
 * at its target gets its own message, since that alert waits for the next crossing.
 */
export const smartMoney: Record<string, string> = {
  现货: 'Spot',

  // What well-known traders do with a token
  聪明钱动向: 'Smart-money moves',
  '近 24 小时': 'Last 24 hours',
  右侧为净流入: 'Net inflow on the right',

  // A trader's figures
  '近 30 天战绩': 'Last 30 days',
  收益率: 'ROI',
  胜率: 'Win rate',
  交易笔数: 'Trades',
  交易币种: 'Tokens traded',
  收益分布: 'Returns by token',
  最赚钱的币: 'Best tokens',

  // Channels, traders and their signals
  '订阅分类频道,该类聪明钱有新动作即推送提醒':
    "Subscribe to a channel, and we'll tell you when its smart money makes a move.",
  '活跃 {active} · 24h 信号 {signals}': 'Active: {active} · 24h signals: {signals}',
  订阅: 'Subscribe',
  已订阅: 'Subscribed',
  信号: 'Signals',
  榜单: 'Ranking',
  暂无信号: 'No signals yet',
  暂无交易者: 'No traders',
  交易者: 'Trader',
  '成交 {n}': 'Trades: {n}',
  加告警: 'Add alert',
  取消告警: 'Remove alert',
  近期信号: 'Recent signals',
  暂无近期信号: 'No recent signals',
  信号详情: 'Signal',

  // Alerts
  暂无提醒规则: 'No alerts yet',
  新建价格提醒: 'New price alert',
  '点亮交易者或用户的铃铛后,他们的成交提醒也会出现在这里。':
    "Tap the bell on someone's profile to get alerts about their trades here.",
  登录后设置提醒: 'Sign in to set alerts',
  '{symbol} 突破 {price}': '{symbol} rises above {price}',
  '{symbol} 跌破 {price}': '{symbol} falls below {price}',
  价格提醒: 'Price alert',
  关注成交: 'Followed trades',
  雷达信号: 'Radar signal',
  信号提醒: 'Signal alerts',
  标的: 'Token',
  触发条件: 'Condition',
  '价格已经到位,回来后再次越过时才会提醒': "It's already at this price. We'll tell you next time.",
  价格突破: 'Rises above',
  价格跌破: 'Falls below',
  目标价格: 'Target price',
  搜索代币: 'Search tokens',
  无匹配代币: 'No matching tokens',

  // Badges
  身份徽章: 'Badges',
  认证交易者: 'Verified trader',
  实盘交易者: 'Live trader',
  盈利交易者: 'Profitable trader',
  多元配置: 'Diversified',
  '还没有徽章,开始交易解锁成就': 'No badges yet. Start trading to earn some.',
  代币信任: 'Token trust',
  未标注: 'Not rated',
  查看更多: 'Show more',
  登录后查看徽章: 'Sign in to see your badges',
  交易与成就将解锁你的专属徽章: 'Trade and reach milestones to earn your own badges.',

  // Rankings
  收益榜: 'Leaderboard',
  盈亏: 'PnL',
  交易量: 'Volume',
  榜单暂无数据: 'No rankings yet',
  '已提醒 · {time}': 'Alerted · {time}',
}
