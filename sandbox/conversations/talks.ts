/**
 * A conversation about a project, in the order in which it was written. What the applicant says begins with ">".
 * A drawing's address stands for a picture; after "↩" comes what the line answers to.
 */
export interface Talk {
  /** The job in the project's title, or its id. */
  about: string | number
  lines: readonly string[]
  /** How many of the last lines wait to be read. */
  unread: number
}

/** 小满 asks around; the newest first. */
export const applicantTalks: readonly Talk[] = [
  { about: '咖啡师', unread: 2, lines: ['>你好，我在咖啡店做过半年，周末可以来吗？', '可以呀，周六上午十点来店里试一下出品？', '身份证带上就行，工服店里有'] },
  { about: '上门喂猫', unread: 1, lines: ['>喂猫的时间可以放在晚上吗？我六点下班', '/sandbox/cover/paw-3-900x1200.png', '可以的，八点前都行↩喂猫的时间可以放在晚上吗？我六点下班', '>好，那我明天先来认认门', '钥匙放门口的柜子里，密码到了发你'] },
  { about: '书店助理', unread: 0, lines: ['>周末两天都能来，书店离我家很近', '太好了，这周六先来半天熟悉一下？', '>没问题，周六见'] },
  { about: '公众号编辑', unread: 1, lines: ['>试稿已经发到邮箱了，麻烦看看', '收到，开头很抓人，结尾再收一收就可以发了'] },
  { about: '海报设计', unread: 0, lines: ['>/sandbox/cover/palette-5-900x1200.png', '>海报改好了，字号按你说的加大了', '这版可以！源文件也发我一份吧', '>发到网盘了，链接在邮件里'] },
  { about: '音乐节检票员', unread: 3, lines: ['>请问检票当天几点集合？', '下午两点，南门志愿者帐篷', '记得穿深色衣服', '散场前可以看后半场演出'] },
  { about: '绘本伴读', unread: 0, lines: ['>我学过学前教育，带过四岁的小朋友', '孩子比较慢热，头一次多聊聊恐龙就好', '>哈哈，恐龙我很熟'] },
  { about: '人像修图', unread: 0, lines: ['>二十张都修好了，您看看肤色', '很自然，客人很满意。已经结算了，注意查收', '>收到，谢谢！'] },
  { about: '花店助手', unread: 0, lines: ['>花店还招人吗？', '还招，节日前后最忙，早上七点能到吗？', '>七点有点赶，七点半可以吗', '可以，来了先吃早饭'] },
  { about: '展会礼仪接待', unread: 0, lines: ['>身高有要求吗？我 162', '没有硬性要求，平底鞋就行，服装我们统一准备'] },
  { about: '甜品店裱花助手', unread: 0, lines: ['>没有经验可以学裱花吗', '可以，师傅会带。头两天主要打奶油、备水果', '>那我报名啦'] },
  { about: '图片标注', unread: 0, lines: ['>测试的十张标好了', '准确率 98%，今天起可以接正式的了，每天晚上八点前交'] },
  { about: '遛狗', unread: 0, lines: ['>/sandbox/picture/riverside-1200x900.png', '>豆豆今天走了三公里，回家喝了一大碗水', '辛苦啦！它一直趴在门口等你明天再来'] },
  { about: '有声书配音', unread: 0, lines: ['>试音发过去了，是第三章的片段', '声音很合适，就是语速再慢一点点', '>好的，晚上重录一版'] },
  { about: '签到处工作人员', unread: 0, lines: ['>名单有电子版吗？我先看看', '当天现场发，不用提前准备'] },
  { about: '收纳整理师助手', unread: 0, lines: ['>昨天的客户说衣柜一下大了一倍', '哈哈，她给了五星。下周三还有一家，来吗？', '>来！'] },
  { about: '奶茶店店员', unread: 0, lines: ['>请问可以只上晚班吗？', '晚班目前满了，有空位第一个告诉你', '>好的，谢谢'] },
  { about: '瑜伽馆助理', unread: 0, lines: ['>课表收到了，周二周四我都可以', '好，提前十五分钟到，帮忙铺一下垫子'] },
  { about: '问卷数据清洗', unread: 0, lines: ['>表格里有四十多份重复的，我单独列出来了', '细心！说明写得也清楚，尾款今天结'] },
  { about: '表情包绘制', unread: 0, lines: ['>十六个表情的线稿画好了，先发您看', '第七个最可爱，耳朵再大一点就更像它了', '>好，改完一起上色'] },
  { about: '字幕听写', unread: 0, lines: ['>有两处人名听不准，我标黄了', '我来补，其他都对得上时间轴'] },
  { about: '演示文稿美化', unread: 0, lines: ['>二十页里有五页全是字，可以改成图示吗？', '就等你这句话，放手改'] },
  { about: '水果店分拣员', unread: 0, lines: ['>早班几点开始？', '六点半到货，七点来就行，有热豆浆', '>那我七点到'] },
  { about: '早餐配送员', unread: 0, lines: ['>写字楼前台都认识我了，明天还是这条线吗？', '还是这条，多了三份三明治'] },
]

/** People ask 阿泽 about his own projects. The first one is 小满, who sees the same from the other side. */
export const publisherTalks: readonly Talk[] = [
  { about: 1001, unread: 1, lines: ['>你好，周末书店店员还招吗？我家离得不远', '还招的，你平时看什么书？', '>散文和绘本多一些，推理也看', '那很合适，周六下午来坐坐？', '>好呀，我三点左右到'] },
  { about: 1002, unread: 2, lines: ['>两只猫叫什么名字？', '胖橘叫年糕，黑的叫芝麻', '>好可爱！我家也养猫，添粮换水都熟', '>出差是哪几天呀'] },
  { about: 1006, unread: 1, lines: ['>搬家是周日吗？我有一辆小推车可以带上', '周日上午九点，推车太需要了', '>那就这么定，带两副手套'] },
  { about: 1001, unread: 0, lines: ['>我在图书馆做过一年志愿者', '那登记新书对你来说很轻松了', '>是的，分类法还背得出来', '哈哈，周日来试试'] },
  { about: 1005, unread: 0, lines: ['>我打了八年球，陪练没问题', '我反手总是打不远，得你多担待', '>没事，先练步法，反手慢慢来', '周三晚上七点，场地我订好了'] },
  { about: 1003, unread: 1, lines: ['>茉莉和绣球是不是要多浇一点？', '懂行！绣球每次浇透，多肉不用管↩茉莉和绣球是不是要多浇一点？', '>好的，今天浇完拍照给你'] },
  { about: 1004, unread: 0, lines: ['>/sandbox/cover/camera-2-1200x900.png', '>这是我自己收的一台。你那一百多台都是胶片的吗？', '大半是，还有几台坏的，也一起登记', '>我带块绒布来擦擦灰'] },
  { about: 1002, unread: 0, lines: ['>请问可以住在你家陪它们吗？', '不用住，每天来一次就行', '>那我住得有点远，这次先不报了，祝顺利'] },
  { about: 1001, unread: 0, lines: ['>周末只能来一天可以吗', '可以，周六周日你挑一天'] },
  { about: 1005, unread: 0, lines: ['>是单打还是双打？', '先从对拉开始，我才学三个月', '>好的，我带一筒练习球'] },
  { about: 1006, unread: 0, lines: ['>有钢琴之类的大件吗？', '没有，最重的是书，都装小箱了', '>那没问题'] },
  { about: 1003, unread: 0, lines: ['>浇水壶的长嘴找到了，在水池下面', '太好了，我找了半个月'] },
]

const MINUTE = 60_000
const TODAY = [4, 31, 100, 230]
/** Between two lines. */
export const PAUSE = 2 * MINUTE

/** When the talks of a list ended: the first ones today, then two a day. */
export function endOf(index: number) {
  if (TODAY[index]) return Date.now() - TODAY[index] * MINUTE
  const day = new Date()
  day.setDate(day.getDate() - Math.floor((index - TODAY.length) / 2) - 1)
  return day.setHours(index % 2 ? 11 : 19, index * 17 % 60)
}
