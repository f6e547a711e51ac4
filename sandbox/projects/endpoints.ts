/*
 * Registers the routes for browsing projects. The feed, rankings and search are handed to their
 * own modules; the other answers are put together here from the world, mostly through card and
 * pick, so that only named fields of a project go out. Routes spread from guests are also open to
 * people who are not signed in, so their handlers must cope without a person in me.
 */
import type { Call, Servers } from '../endpoint'
import { pageOf } from '../page-of'
import type { World } from '../world'
import { card, pick, projectType } from './cards'
import { feedPage } from './feed'
import { Status } from './project'
import { best, ranking } from './rankings'
import { searchPage } from './search'

/** So many take turns. */
const POSTS = 20
const guests = { as: 'user', guests: true } as const

/** What people browse: lists, rankings, search, and one project. */
export function projects({ user }: Servers) {
  user('POST', '/app/project/list', {
    ...guests,
    body: {
      categoryId: 'int', size: 20, pageNo: 'int', needApplyAvatars: 'bool?', detailRecPopup: 'bool?', ageGenderFilter: 'bool?',
      nextCursor: 'object?', newNextCursor: 'object?', trendingOffset: 'int?', cumulativeFreeCount: 'int?', extraParams: 'object?',
    },
  }, feedPage)

  // Leaves out what the person has already applied to before ranking by viewers, so that the
  // places go to projects still open to them.
  const trending = ({ world, me, body }: Call) =>
    best(world.projects.listed.filter(project => !world.projects.application(me, project)), ({ viewers }) => viewers, body.size)
      .map(project => ({ type: 1, project: card(world, project) }))
  user('POST', '/app/project/trending', { ...guests, body: { size: 3 } }, trending)
  // Asks for 20 candidates whatever the wanted size, passes them to inTurn and cuts only then.
  // Cutting first would, for a size of 1, leave inTurn a single project to work with.
  user('POST', '/app/project/ad/trending', { ...guests, body: { size: 1 } }, call =>
    call.world.projects.inTurn(trending({ ...call, body: { size: POSTS } })).slice(0, call.body.size))

  user('POST', '/app/project/ranks', { ...guests, body: { rankingType: 'text', size: 'int?', detailSize: 'int?' } }, ranking)

  // The two routes differ only in their path and in the name of the field that holds the words to
  // search for. "as const" keeps both names literal, so that call.body[key] is typed.
  for (const [path, key] of [['search', 'keyword'], ['hotword/projects', 'hotword']] as const) {
    const body = { [key]: 'text', size: 10, cursor: 'text?' } as const
    user('POST', `/app/project/${path}`, { ...guests, body }, call => searchPage(call, call.body[key]))
  }
  user('GET', '/app/project/hotword/list', guests, () => ['周末', '咖啡', '在家可做', '家教', '遛狗', '音乐节', '摄影', '一键报名'])

  user('POST', '/app/project/mch/list', { ...guests, body: { mchUserId: 'id', size: 20, cursorId: 'id?' } }, ({ world, body }) => {
    // The cursor is the id of the last item already given, and no cursor means no upper limit.
    // This needs projects.of to list higher ids first: of 3470, 3465 and 3460 with size 2, the
    // first page ends at 3465 and the next holds 3460.
    const rest = world.projects.of(body.mchUserId).filter(({ id, status }) => status === Status.active && Number(id) < Number(body.cursorId ?? Infinity))
    // rest has everything that remains, so a last page that is exactly full still reports hasMore
    // as false.
    const items = rest.slice(0, body.size)
    return {
      items: items.map(project => ({ project: card(world, project) })),
      hasMore: rest.length > items.length,
      nextCursor: items.length ? { id: items.at(-1)!.id } : null,
    }
  })

  user('GET', '/app/project/detail/:id', guests, ({ world, me, param, origin }) => {
    const project = world.projects.byId(param('id'))
    // A guest has no person to pass on, so nothing is noted for them.
    if (me) world.customers.look(me, project)
    // jumpValue follows jumpType: 2 gives the path of the poster, 3 the share page with its
    // origin, and 1 or a missing type gives none.
    return {
      ...pick(project, [
        'id', 'title', 'description', 'descriptionImage', 'displayPrice', 'displayPriceUnit', 'images', 'coverUrls',
        'applyRedirectMethod', 'slideApplyEnabled', 'needPaymentVerify', 'paymentVerifyAmount',
        'genderRequirement', 'ageMin', 'ageMax', 'itemUsage', 'publishType', 'jumpType',
        'sendImageCompletionCount', 'sendSoftwareCompletionCount',
      ]),
      publisherName: project.publisher.nickname,
      publisherAvatar: project.publisher.avatar,
      publisherVerified: Number(world.verifiedFaces.has(project.publisher.id)),
      publisherUserId: project.publisher.id,
      projectType: projectType(project),
      jumpValue: { 1: undefined, 2: `/sandbox/poster/${project.id}.svg`, 3: sharePage(origin, project.id) }[project.jumpType ?? 1],
      cooperationDesc: '开工前请在聊天中确认时间、地点和报酬。凡是先交押金、培训费或要求代付款的，一律拒绝并举报。了解更多请看',
      favorited: world.projects.isFavourite(me, project),
      projectShareUrl: sharePage(origin, project.id),
    }
  })
  // The link carries the id of the project that was found, not the text from the query.
  user('GET', '/app/project/share-url', { ...guests, query: { projectId: 'text' } }, ({ world, query, origin }) =>
    sharePage(origin, world.projects.byId(query.projectId!).id))
  const visit = { projectId: 'id', type: 'int', page: 'int', size: 20 } as const
  user('POST', '/app/project/visitor/list', { ...guests, body: visit }, ({ world, body: { projectId, page, size } }) => ({
    items: pageOf(visitors(world, projectId), page, size).map(person => pick(person, ['avatar', 'nickname'])),
  }))

  // Status is 1 for the banned publisher and 0 for others. The id is made a string because the
  // query brings text.
  user('GET', '/app/project/mch-info', { as: 'user', query: { accountId: 'text' } }, ({ world, query }) => ({
    status: Number(String(world.projects.banned.id) === query.accountId),
  }))
  user('GET', '/app/project/incomplete-hints', { as: 'user' }, () => ({
    content_done: '项目要求的图片还没有发完，内容都完成了吗？',
    software_installed: '商家发来的应用装好了吗？',
  }))

  const operation = { opType: 'text', source: 'text', sourceDetail: 'text', bizType: 'text', bizValue: 'text', opTime: 'text' } as const
  user('POST', '/app/log/operation', { ...guests, body: operation }, () => undefined)
}

/**
 * Shared by the detail and share-url routes, so both hand out the same link.
 */
const sharePage = (origin: string, id: number | string) => `${origin}/h5/project?id=${id}`

/** Ordinary people, beginning with others for each project. */
function visitors({ people, projects }: World, projectId: number | string) {
  const ordinary = people.filter(({ business }) => !business)
  // Rotates the list by the project's id: with 60 people, project 3470 begins at index 3470 % 60 =
  // 50 and goes on from 0 after the end. The order is the same on each call, so pages neither
  // overlap nor leave gaps while the people stay the same. An unknown project begins at 0.
  const first = projects.find(projectId) ? Number(projectId) % ordinary.length : 0
  return [...ordinary.slice(first), ...ordinary.slice(0, first)]
}
