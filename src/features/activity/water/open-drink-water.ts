import { whileWanted } from '@/core/ui/layers/while-busy'
import { markPlace } from '@/services/account/presence'
import type { Browse } from '../rewards/browse'
import { showPrize } from '../rewards/show-reward-dialog'
import { loadWaterHome } from './drink-water-controller'
import DrinkWaterCard from './DrinkWaterCard.vue'

/** Shows today's cups. How posts are looked at the task says; if it doesn't, the cups do. */
export async function openDrinkWater({ browseMode, browseSeconds }: Browse) {
  const isHere = markPlace()
  const home = await whileWanted(loadWaterHome()).catch(() => {})
  if (home && isHere()) await showPrize(DrinkWaterCard, { home, browse: { browseMode, browseSeconds } })
}
