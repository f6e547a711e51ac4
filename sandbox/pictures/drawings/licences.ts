/**
 * Draws sample licences as SVG text from a table of titles and rows, with a frame, an emblem and a
 * tilted seal around them.
 */
const WIDTH = 1080
const HEIGHT = 760
/**
 * Left edge of the rows, first baseline and distance between baselines. Five rows end at 548; a
 * seventh, at 672, would be the last inside the inner frame, which ends at 706.
 */
const [LEFT, TOP, GAP] = [130, 300, 62]

/**
 * The keys are the names that licence() knows. Texts go into the SVG as they stand, so they must
 * not contain < or &. Labels are filled up to four characters with full-width spaces, which lets
 * the values begin in one column.
 */
const licences: Record<string, { title: string, lines: readonly (readonly [label: string, value: string])[] }> = {
  business: {
    title: '营业执照',
    lines: [
      ['名　　称', '阔瑞（上海）网络科技有限公司'], ['类　　型', '有限责任公司'], ['住　　所', '上海市示例路 1 号'],
      ['成立日期', '2021 年 03 月 18 日'], ['经营范围', '互联网信息服务；人力资源服务'],
    ],
  },
  hr: {
    title: '人力资源服务许可证',
    lines: [
      ['单位名称', '阔瑞（上海）网络科技有限公司'], ['服务范围', '职业中介；人力资源供求信息的收集和发布'],
      ['许可日期', '2021 年 06 月 02 日'], ['有效期限', '五年'],
    ],
  },
}

/** A document with a frame, an emblem and a seal, which says that it is none. */
export function licence(name: string) {
  // An unknown name falls back to an empty object, so both parts are undefined and the caller gets
  // undefined instead of a picture.
  const { title, lines } = licences[name] ?? {}
  if (!title || !lines) return undefined
  const rows = lines.map(([label, value], index) => `<text x="${LEFT}" y="${TOP + index * GAP}"><tspan fill="#8a7a55">${label}</tspan><tspan dx="36">${value}</tspan></text>`)
  // The star and the seal have fixed coordinates that fit 1080 by 760, so they must be moved by
  // hand when the size changes.
  return `<svg xmlns="http://www.w3.org/2000/svg" width="${WIDTH}" height="${HEIGHT}" viewBox="0 0 ${WIDTH} ${HEIGHT}" font-family="'PingFang SC','Noto Sans SC','Noto Sans CJK SC',sans-serif" font-size="28" fill="#333">
<path d="M0 0h${WIDTH}v${HEIGHT}H0z" fill="#fbf6e6"/>
<g fill="none" stroke="#c9a959"><rect x="36" y="36" width="${WIDTH - 72}" height="${HEIGHT - 72}" rx="10" stroke-width="8"/><rect x="54" y="54" width="${WIDTH - 108}" height="${HEIGHT - 108}" rx="4" stroke-width="2"/></g>
<circle cx="${WIDTH / 2}" cy="118" r="30" fill="#d9534a"/><path d="m540 100 5.3 11.6 12.7 1.5-9.4 8.7 2.5 12.5-11.1-6.200-11.1 6.200 2.5-12.5-9.4-8.7 12.700-1.500z" fill="#fbe7a8"/>
<text x="${WIDTH / 2}" y="218" text-anchor="middle" font-size="52" font-weight="700" letter-spacing="14">${title}</text>
${rows.join('\n')}
<g transform="rotate(-12 860 600)" fill="none" stroke="#d9534a" stroke-width="5" opacity=".8"><circle cx="860" cy="600" r="84"/><text x="860" y="612" text-anchor="middle" font-size="34" font-weight="700" fill="#d9534a" stroke="none">演示样本</text></g>
</svg>`
}
