import type { Project, Status } from '../projects/project'
import type { World } from '../world'

const MANY = 2000

/** Gives 阿泽 as many projects as the busiest merchants have, in all states and at all prices. */
export function publishMany({ people, projects }: World) {
  for (const [index, model] of projects.all.slice(0, MANY).entries()) {
    projects.add({ ...model, publisher: people[1]!, status: index % 6 as Status, deductionType: index % 4 + 1 as Project['deductionType'] })
  }
}
