import { whileHere } from '@/services/account/presence'
import type { Browse } from '../rewards/browse'
import { showPrize } from '../rewards/show-reward-dialog'
import { loadWaterHome } from './drink-water-controller'
import DrinkWaterCard from './DrinkWaterCard.vue'

/** Shows today's cups. How posts are looked at the task says; if it doesn't, the cups do. */
export async function openDrinkWater({ browseMode, browseSeconds }: Browse) {
  const home = await whileHere(loadWaterHome()).catch(() => {})
  if (home) await showPrize(DrinkWaterCard, { home, browse: { browseMode, browseSeconds } })
}
