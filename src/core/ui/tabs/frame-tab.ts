import type { Component } from 'vue'

/** One tab of a main frame. */
export interface FrameTab {
  label: string
  icon: Component
  chosenIcon: Component
  view: Component
  /** Stands at the icon's corner. */
  badge?: Component
}
