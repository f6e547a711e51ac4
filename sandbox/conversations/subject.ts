import type { Application } from '../applications/application'

/** What a conversation is about, as its messages tell it. */
export interface Subject {
  projectId: string
  applyId: string
  title: string
}

export const subjectOf = ({ id, project }: Application): Subject => ({ projectId: String(project.id), applyId: String(id), title: project.title })

/** What an app has attached can be anything. */
export function subjectIn(cloudCustomData: string): Subject | undefined {
  try {
    const { projectId = '', applyId = '', title = '' } = JSON.parse(cloudCustomData)
    return { projectId: String(projectId), applyId: String(applyId), title: String(title) }
  } catch {
    return undefined
  }
}

export const attached = (subject?: Subject) => ({ cloudCustomData: subject && JSON.stringify(subject) })
