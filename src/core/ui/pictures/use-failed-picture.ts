import { ref } from 'vue'

/** The address of a view's picture that has not come. It gets another try when the phone is connected again. */
export function useFailedPicture() {
  const failed = ref<string | null>()
  const retry = () => { failed.value = undefined }
  const fail = (url: string | null) => {
    failed.value = url
    addEventListener('online', retry, { once: true })
  }
  return { failed, fail }
}
