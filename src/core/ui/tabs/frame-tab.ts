import type { Component } from 'vue'

/** One tab of a main frame. */
export interface FrameTab {
  label: string
  icon: Component
  chosenIcon: Component
  /** A placeholder stands for it while the page is still to come. */
  view?: Component
  /** Stands at the icon's corner. */
  badge?: Component
}
