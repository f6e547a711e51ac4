import type { ProjectStatus } from '../../records/merchant-project'

type StatusBadgeColors = {
  background: string
  /** Of text and border. */
  color: string
}

const grey: StatusBadgeColors = { background: '#f5f5f5', color: '#999' }
const orange: StatusBadgeColors = { background: '#fff7e6', color: '#ffa940' }
const green: StatusBadgeColors = { background: '#e9f7ee', color: '#52c41a' }
const red: StatusBadgeColors = { background: '#fff1f0', color: '#ff4d4f' }

/** How the project's own page names the states; its card has other words for them. */
export const statusBadges: Record<ProjectStatus, { text: string, colors: StatusBadgeColors }> = {
  pendingReview: { text: '未审核', colors: grey },
  manualReview: { text: '待人工复审', colors: orange },
  active: { text: '已上架', colors: green },
  delisted: { text: '已下架', colors: red },
  paused: { text: '已暂停', colors: orange },
  reviewFailed: { text: '审核未通过', colors: red },
}
