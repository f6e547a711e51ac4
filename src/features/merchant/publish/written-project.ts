import { asId, asInt, isObject, JsonObject, readEntries } from '@/core/net/json-object'
import { RegionSelection } from '@/core/ui/forms/region-selection'
import { applyRedirectOf } from '../projects/apply-redirect'
import { readContactMethods } from '../projects/contact-method'

/** Whom a project is for; `value` is what the back end is told. */
export const genders = [{ value: 'male', code: '1', text: '男' }, { value: 'female', code: '2', text: '女' }] as const
export type Gender = typeof genders[number]['value']

/** A project as its publisher has written it. Throws when a piece of it is missing or of another kind: who saved the rest would lose that piece. */
export function readWrittenProject(json: unknown) {
  const reply = new JsonObject(json)
  const from = reply.object('project', project => project)
  if (!from) throw new TypeError('the reply has no project')
  const entries = <T>(key: string, read: (entry: unknown) => T) => readEntries(reply.list(key), read)
  const age = (key: string) => asInt(from.asText(key)?.replaceAll('岁', ''))
  const gender = from.asText('genderRequirement') ?? ''
  return {
    title: from.asText('title') ?? '',
    description: from.asText('description') ?? '',
    categoryId: from.asText('projectCategory') ?? '',
    categoryName: from.asText('projectCategoryName') ?? '',
    redirectMethod: applyRedirectOf(from.asInt('applyRedirectMethod') ?? 0).code,
    ageMin: age('ageMin'),
    ageMax: age('ageMax'),
    gender: genders.find(({ value, code }) => gender === value || gender === code)?.value,
    selectedTagIds: entries('tagIds', id => asId(id) ?? '0').filter(id => BigInt(id) > 0),
    images: entries('images', image => new JsonObject(image).asText('imageUrl') ?? '').filter(Boolean),
    contacts: readContactMethods(reply.list('contacts')),
    regions: (reply.list('regions') ?? []).filter(isObject).map(RegionSelection.fromMap).filter(({ provinceName }) => provinceName),
  }
}
