import { isObject, textOf } from '@/core/net/json-object'
import type { ImConversation } from '@/platform/sdks/im'

/** What the apps of both sides attach to their messages: the project and the application that they are about. */
export interface AboutProject {
  projectId: string
  applyId: string
  projectTitle: string
}

/** A string that nothing closes counts, too: else a crafted text would be searched anew from each of its quotes. */
const STRING_OR_LONG_NUMBER = /"(?:\\.|[^"\\])*"?|(?<![\d.])-?\d{16,}(?![\d.eE])/g

/** The JSON object in a text that somebody else has written, or nothing. Long numbers stay text, because they are ids. */
export function objectIn(text: string | undefined): Record<string, unknown> | undefined {
  try {
    const value: unknown = JSON.parse((text || 'null').replace(STRING_OR_LONG_NUMBER, part => part.startsWith('"') ? part : `"${part}"`))
    return isObject(value) ? value : undefined
  } catch {
    return undefined
  }
}

/** Written as a JSON object, or by older versions as the three joined by "@". */
export function aboutProject(text: string | undefined): AboutProject | undefined {
  const attached = objectIn(text)
  if (attached) {
    const { projectId, applyId, title, jobTitle } = attached
    return { projectId: textOf(projectId ?? ''), applyId: textOf(applyId ?? ''), projectTitle: textOf(title ?? jobTitle ?? '') }
  }
  const [projectId = '', applyId = '', projectTitle = ''] = text?.split('@') ?? []
  return applyId || projectTitle ? { projectId, applyId, projectTitle } : undefined
}

export const customDataOfConversation = ({ lastMessage, customData }: ImConversation) =>
  aboutProject(lastMessage?.cloudCustomData) ?? aboutProject(customData)
