import { Controller } from '@/core/controller'
import { Customers } from './customers'
import { unlocking } from './ways'

/** Who has looked at the merchant's projects, or at one of them, and is still to be unlocked. */
export class VisitorListController extends Controller {
  visitors!: Customers

  override onInit({ projectId }: { projectId?: unknown }) {
    this.visitors = this.part(new Customers(unlocking, { projectId: projectId === undefined ? undefined : String(projectId) }))
    this.visitors.load()
  }
}
