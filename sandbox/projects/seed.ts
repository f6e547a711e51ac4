/*
 * Generates the bulk of the projects from the trades and their terms, with a seeded generator in
 * place of real chance, so ids, titles and pictures stay the same between runs. One pass over the
 * ranks picks a trade, then a job and an occasion, and draws the rest.
 */
import type { Person } from '../people/people'
import { Status, type Project } from './project'
import { terms } from './terms'
import { trades } from './trades'

const PER_TRADE = 165
const TOTAL = trades.length * PER_TRADE
const FIRST_ID = 1101
const HIGHEST_SCORE = 900_000
/** An odd step meets each of the sixteen trades once a round. */
const STEPS = [3, 7, 5, 11, 9, 13]
const SHAPES = ['400x300', '400x400', '400x480', '400x260', '400x360', '400x520']

/** What a few cards have before their title. */
const labels: Pick<Project, 'isTop' | 'topTitle' | 'topColor'>[] = [
  { isTop: 1, topTitle: '急招', topColor: '0xFFFA9C48' },
  { topTitle: '推荐', topColor: '0xFF2F9E6B' },
  { topTitle: '好评', topColor: '0xFF4B8BF5' },
  { topTitle: '优选', topColor: '0xFFE8688A' },
]

/** The same numbers in the same order, whenever it starts anew. */
function dice(seed: number) {
  return (sides: number) => {
    // The product stays below 2^53, so the arithmetic is exact. All draws share this state:
    // adding, removing or moving one `roll` changes everything drawn after it.
    seed = (seed * 48_271) % 2_147_483_647
    return seed % sides
  }
}

/** Thousands of projects: in the order of their score no trade follows itself, and no title comes twice. */
export function seedProjects(businesses: Person[]): Project[] {
  const roll = dice(20_260)
  const pick = <T>(list: readonly T[]): T => list[roll(list.length)]!
  const made = trades.map(() => 0)
  let at = 0

  return Array.from({ length: TOTAL }, (_, rank) => {
    // A round of sixteen odd steps ends where it began. The first goes 3, 6, 9 and so on back to
    // 0, and the second starts at 7.
    at = (at + STEPS[Math.floor(rank / trades.length) % STEPS.length]!) % trades.length
    const trade = trades[at]!
    const { jobs, motif, setting } = trade
    const { occasions, times, places, tags, settled } = terms[setting]
    const count = made[at]!++
    const number = (count + at) % jobs.length
    const [employer, job, pay, unit, work, gender] = jobs[number]!
    // Each full pass through a trade's jobs moves on by one occasion. Titles stay unique while the
    // occasions outnumber or equal the passes: 11 jobs need 15 occasions for 165 projects.
    const occasion = occasions[(Math.floor(count / jobs.length) + number * 5 + at * 3) % occasions.length]!
    // The factor is 0.9, 1, 1.1 or 1.2, so a pay of 180 becomes 160, 180, 200 or 220.
    const from = nice(pay * (0.9 + roll(4) / 10))
    // 1009 shares no factor with 2640, so ids are scattered over the ranks without repeating:
    // 1101, 2110, 3119, then 1488.
    const id = FIRST_ID + rank * 1009 % TOTAL
    const tag = roll(tags.length)
    // Four draws in thirty hit a label; the others give undefined.
    const label = labels[roll(30)]
    const limited = roll(5) === 0
    const picture = (name: string, size: string) => `/sandbox/cover/${motif}-${id}${name}-${size}.png`
    return {
      id,
      publisher: businesses.find(({ nickname }) => nickname === employer)!,
      trade,
      status: Status.active,
      title: occasion.length > 2 ? `${job}（${occasion}）` : occasion + job,
      description: [work, pick(times), pick(places)].join('\n'),
      descriptionImage: roll(6) ? undefined : picture('w', '750x420'),
      tags: [pick(settled), tags[tag]!, ...roll(2) ? [tags[(tag + 2) % tags.length]!] : []],
      displayPrice: roll(3) ? `${from}元` : `${from}-${nice(from * 1.3 + 1)}元`,
      displayPriceUnit: unit,
      coverUrls: [picture('', pick(SHAPES))],
      images: Array.from({ length: Math.max(0, roll(8) - 2) }, (_, index) => picture(`p${index}`, pick(SHAPES))),
      deductionType: 3,
      applyRedirectMethod: pick([1, 2, 3, 3]),
      contacts: [{ contactType: 'wechat', contactValue: `job_${motif}${id}`, remark: '添加时请注明报名的项目' }],
      score: HIGHEST_SCORE - rank * 300,
      viewers: 80 + roll(9900),
      isTop: label?.isTop,
      topTitle: label?.topTitle,
      topColor: label?.topColor,
      directSignupEnabled: roll(9) ? undefined : 1,
      slideApplyEnabled: roll(7) ? undefined : 1,
      genderRequirement: gender,
      ageMin: limited ? 18 : undefined,
      ageMax: limited ? pick([undefined, 35, 45]) : undefined,
    }
  })
}

/** Pay as people name it: 27, 180, 1300. */
const nice = (pay: number) => {
  // The step grows with the pay: 97 is rounded by fives to 95, and 1349 by hundreds to 1300.
  const step = pay < 50 ? 1 : pay < 100 ? 5 : pay < 1000 ? 10 : 100
  return Math.round(pay / step) * step
}
