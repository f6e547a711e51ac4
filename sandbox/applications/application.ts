/*
 * Ties one person to one project; time may be absent, so readers need a fallback.
 */
import type { Person } from '../people/people'
import type { Project } from '../projects/project'

export interface Application {
  id: number
  person: Person
  project: Project
  time?: number
}
