import { useTemplateRef, watch } from 'vue'

/** For the `EndlessList` that a view calls `list`: of a long one only the first page is left after a refresh, and it is read from its start. */
export function useFreshStart(pages: () => number) {
  const list = useTemplateRef<{ $el: HTMLElement }>('list')
  watch(pages, pages => {
    if (pages === 1) list.value?.$el.scrollTo(0, 0)
  })
}
