import { stack } from '@/core/stack'
import { lazyPage } from '@/core/ui/layers/lazy-page'

const VideoPlayerPage = lazyPage(() => import('./VideoPlayerPage.vue'))

/** Plays the file that is still on this phone, else what the address gives. Either may be empty. */
export function openVideoPlayer(localPath = '', remoteUrl = '') {
  return stack.show('page', VideoPlayerPage, { localPath, remoteUrl }, { motion: 'fade' })
}
