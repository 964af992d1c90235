const FAILURES = new Map<string | undefined, string>([
  ['reverted', '上一笔提取交易在链上执行失败,红包余额没有变化,可以重新领取。'],
  ['dropped', '上一笔提取交易没有被网络打包,红包余额没有变化,可以重新领取。'],
  ['expired', '领取凭证已过期,金额已退回你的红包余额,可以重新提取。'],
])

/** Returns why the last withdrawal failed. Empty if the service gives no reason. */
export const failText = (reason?: string): string => FAILURES.get(reason) ?? ''
