/** Moving money to and from the partner exchange. */
export const exchange: Record<string, string> = {
  '暂时无法获取合约信息,请稍后再试': "We can't load this market right now. Try again later",
  请输入有效金额: 'Enter a valid amount',
  '请确认充值(Face ID)…': 'Confirm the deposit (Face ID)…',
  没有可平的仓位: 'You have no position to close',
  '保证金不足,请减少数量或先充值': 'Not enough margin. Lower the amount or add margin',
  触发价已越过当前标记价: 'The price has already passed this trigger',
  该委托已成交或已撤销: 'This order was already filled or cancelled',
  '委托数量已达上限,请先撤销一些': 'You have too many open orders. Cancel some first.',
  账户可提现金额不足: "You can't withdraw that much",
  '入金 100 USDC 送 20 USDC 体验金': 'Deposit 100 USDC, get 20 USDC in trial funds',
}
