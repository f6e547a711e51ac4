import type { Component } from 'vue'
import type { Identity } from './net/session'

/** What each page is opened with, by the page's name. Every feature adds its own beside its table of pages. */
export interface PageArgs {
  /** Where an unknown name leads. */
  '/unmatched': NoArgs
}

export type NoArgs = Record<string, never>
export type PageName<Pages = PageArgs> = keyof Pages & string

/** The pages that can be opened by their name alone. */
export type PlainPageName = { [N in PageName]: Record<never, never> extends PageArgs[N] ? N : never }[PageName]

/** The arguments after a page's name: none are needed where all are optional. */
export type Given<A> = Record<never, never> extends A ? [args?: A] : [args: A]

export type Motion = 'slide' | 'fade' | 'rise' | 'pop'

export interface Route {
  view: Component
  motion?: Motion
  /** What lies under it shows through, at rest. */
  seeThrough?: true
  /** The side of the app that it belongs to; none when it serves both. */
  side?: Identity
  needsLogin?: true
}

export type RouteTable<Pages = PageArgs> = Record<PageName<Pages>, Route>
