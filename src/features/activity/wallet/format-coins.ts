/** Coins in a few figures: from ten thousand on they are counted in "万". */
export const formatCoins = (coins: number) =>
  coins < 10_000 ? { figure: String(Math.round(coins)), unit: '' } : { figure: (coins / 10_000).toFixed(2), unit: '万' }
