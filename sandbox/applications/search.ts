/*
 * Searches the people at the other end of one's applications. Each side turns its applications
 * into contacts, the user's with publishers and the merchant's with applicants, and found does the
 * matching, merging and paging for both. The last argument shapes a hit into the fields that side
 * expects.
 */
import type { Call, Servers } from '../endpoint'
import type { Person } from '../people/people'
import type { Project } from '../projects/project'

const PAGE = 20

/** Whom one talks with because of an application: by the name that the conversations show, or by the project's. */
export function searching({ user, merchant }: Servers) {
  const query = { keyword: 'text', cursor: 'text?' } as const

  user('GET', '/app/apply/search-merchant', { as: 'user', query }, call => {
    const sent = call.world.projects.applicationsOf(call.me)
    return found(call, sent.map(({ project }) => ({ account: `mch_${project.publisher.id}`, person: project.publisher, project })), hit => ({
      imUserId: hit.account, mchUserId: hit.person.id, userName: hit.name, userNickname: hit.person.nickname,
      projectTitle: hit.project.title, avatar: hit.person.avatar,
    }))
  })

  merchant('GET', '/merchant/apply/search-user', { as: 'merchant', query }, call => {
    const { projects } = call.world
    // Gathers the applicants of all the merchant's projects, so somebody who applied to two of
    // them comes up twice until found merges them.
    const received = projects.of(call.me.id).flatMap(project => projects.applicationsTo(project))
    return found(call, received.map(({ person, project }) => ({ account: `app_${person.id}`, person, project })), hit => ({
      appUserId: hit.person.id, appUserName: hit.name, appUserNickname: hit.person.nickname, projectTitle: hit.project.title, avatar: hit.person.avatar,
    }))
  })
}

interface Contact {
  account: string
  person: Person
  project: Project
}

/** Everybody once, with the first of their projects that fits. The cursor counts who has been shown. */
function found({ world, query: { keyword = '', cursor = '0' } }: Call, contacts: Contact[], record: (hit: Contact & { name: string }) => object) {
  const named = contacts.map(contact => ({ ...contact, name: world.im.profile(contact.account).nickName }))
  // Case is ignored, and an empty keyword fits everybody.
  const fits = ({ name, person, project }: typeof named[number]) =>
    [name, person.nickname, project.title].some(text => text.toLowerCase().includes(keyword.toLowerCase()))
  // A Map keeps the last value set for a key, so reversing first lets the earliest fitting project
  // win. The second reverse restores the direction, with each person at the place of their last
  // hit: Ann/A, Ben/C, Ann/B becomes Ben/C, Ann/A.
  const hits = [...new Map(named.filter(fits).reverse().map(contact => [contact.person, contact])).values()].reverse()
  // Cursor 20 gives end 40 and shows hits 20 to 39. The hits are worked out anew for each page, so
  // the keyword must stay the same.
  const end = Number(cursor) + PAGE
  return { records: hits.slice(end - PAGE, end).map(record), nextCursor: String(end), hasMore: hits.length > end }
}
