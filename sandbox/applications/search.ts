import type { Call, Servers } from '../endpoint'
import type { Person } from '../people/people'
import type { Project } from '../projects/project'

const PAGE = 20

/** Whom one can talk to because of a project: by their name, or by the project's. */
export function searching({ user, merchant }: Servers) {
  const query = { keyword: 'text', cursor: 'text?' } as const

  user('GET', '/app/apply/search-merchant', { as: 'user', query }, call => {
    const projects = call.world.projects.all.filter(({ publisher }) => publisher !== call.me)
    return found(call, projects.map(project => ({ person: project.publisher, project })), ({ person, project }) => ({
      imUserId: `mch_${person.id}`, mchUserId: person.id, userName: person.name, userNickname: person.nickname,
      projectTitle: project.title, avatar: person.avatar,
    }))
  })

  merchant('GET', '/merchant/apply/search-user', { as: 'merchant', query }, call => {
    const { projects } = call.world
    const received = projects.of(call.me.id).flatMap(project => projects.applicationsTo(project))
    return found(call, received, ({ person, project }) => ({
      appUserId: person.id, appUserName: person.name, appUserNickname: person.nickname, projectTitle: project.title, avatar: person.avatar,
    }))
  })
}

interface Contact {
  person: Person
  project: Project
}

/** Everybody once, with the first of their projects that fits. The cursor counts who has been shown. */
function found({ query: { keyword = '', cursor = '0' } }: Call, contacts: Contact[], record: (contact: Contact) => object) {
  const fits = ({ person, project }: Contact) =>
    [person.name, person.nickname, project.title].some(text => text.toLowerCase().includes(keyword.toLowerCase()))
  const hits = [...new Map(contacts.filter(fits).reverse().map(contact => [contact.person, contact])).values()].reverse()
  const end = Number(cursor) + PAGE
  return { records: hits.slice(end - PAGE, end).map(record), nextCursor: String(end), hasMore: hits.length > end }
}
