/*
 * Builds a fixed list of jobs from the tables below, without any request.
 */
import { Controller } from '@/core/controller'
import { ProjectCard } from '@/services/project-card'

/**
 * A job's id is its place here, so moving a title changes its id. Employers and tags repeat in
 * turn: the title at index 7 gets employer 7 % 6 = 1 and tags 7 % 4 = 3.
 */
const titles = [
  '咖啡制作师兼职', '奶茶店店员（日结）', '超市促销员', '传单派发/地推', '快递分拣员', '餐厅服务员', '活动现场布置', '展会礼仪接待',
  '仓库打包员', '外卖骑手（临时）', '电话客服（半天班）', '商场导购员', '搬运工/装卸工', '停车场引导员', '家政保洁（钟点工）',
]
const employers = ['星河会展', '巷口市集', '青禾生活超市', '四季餐厅', '快马物流', '橙子百货']
const tags = [
  ['日结', '不限经验', '包餐'],
  ['日结', '不限男女', '交通补贴'],
  ['当天结算', '限18岁以上', '时间灵活'],
  ['日结', '不限学历', '就近分配'],
]

/** The app's own list of jobs for today; the back end knows them by their ids. */
export class JobTodayController extends Controller {
  jobs: readonly ProjectCard[] = []

  override onInit() {
    this.loadJobs()
  }

  loadJobs = () => {
    this.jobs = titles.map((title, index) => ProjectCard.of({
      id: `today_${index}`, title, publisherName: employers[index % employers.length], tags: tags[index % tags.length],
    }))
  }
}
