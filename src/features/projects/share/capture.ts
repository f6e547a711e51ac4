import nobody from '@/assets/images/nobody.svg?inline'
import { lazily } from '@/core/utils/lazily'

const loadScreenshot = lazily(() => import('modern-screenshot'))
const SCALE = 3

/** A PNG of what an element shows. An avatar that its server lets nobody read becomes the picture of nobody. */
export async function capture(element: HTMLElement): Promise<Blob> {
  const { domToBlob } = await loadScreenshot()
  return domToBlob(element, {
    scale: SCALE,
    style: { borderRadius: '0' },
    // Anew, because many servers allow the reading only where it is asked for, and the screen has not asked.
    fetch: { requestInit: { cache: 'reload' }, placeholderImage: nobody },
  })
}
