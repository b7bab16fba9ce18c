/** Turns the design units in a length into CSS, for a size that is bound at run time: `rpx('0 32rpx')`. */
export const rpx = (length: string) => length.replace(/(-?\d*\.?\d+)rpx/g, 'calc(var(--rpx) * $1)')
