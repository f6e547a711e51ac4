import { nextTick, onErrorCaptured, ref } from 'vue'

/** Becomes true when the calling view's content throws while it is made or drawn, and so leaves nothing to see in `frame`. */
export function useFailure(frame: () => Element | null | undefined) {
  const failed = ref(false)
  onErrorCaptured(error => {
    console.error(error)
    void nextTick(() => {
      if (frame()?.childElementCount === 0) failed.value = true
    })
    return false
  })
  return failed
}
