import { Controller } from '@/core/controller'

/** How this run of the app came about. */
export class Launch extends Controller {
  /** The link that started the app, from the splash page's look at it until a main frame follows it. */
  link?: string
  /** Somebody has followed a link: the home tab then keeps its start popup to itself. */
  byLink = false
}
