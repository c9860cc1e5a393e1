import { clampTargetMinutes } from '../../../../common/longform/length-targets.ts'
import { restOfAddress } from '../../../production/video-links.ts'

/** What a line to the chat PD asks for, read by fixed phrases and without a model. */

const chatLinkPattern = new RegExp(`https?://${restOfAddress}|youtu\\.?be(?:${restOfAddress})?`, 'i')
const targetMinutesPattern = /(\d{1,2})\s*분\s*(?:대로|대|쯤|안팎|정도|짜리|내외|으로|로)/

const showMemoryWords = /(?:취향\s*노트|취향\s*메모|스킬)\s*(?:보여|열어|뭐\s*있|목록|보자|봐|확인)/
const fromNowOnPrefix = /^(?:앞으로는|앞으론|앞으로|다음부터는|다음부터|담부터는|담부터|이제부터는|이제부터)\s*[,:]?\s*/
const standingRuleWords = /(?:^|\s)(?:항상|매번|늘|무조건|기본으로)\s|기억해|잊지\s*마|저장해\s*둬|적어\s*둬/
const rememberSuffix =
  /[,.\s]*(?:꼭\s*)?(?:기억해(?:\s*(?:둬|줘|주세요))?|잊지\s*마(?:세요)?|저장해\s*둬|적어\s*둬)[.!~]*$/

const reviseWords = /고쳐|고치|바꿔|바꾸|수정|빼\s*줘|빼고|넣어|줄여|늘려|크게|작게|다시\s*써|다시\s*만들|바꿀|고칠/

const panelWords = [
  ['open', /캡컷|프리미어|열어|열기|열까/],
  ['titles', /제목/],
  ['desc', /설명/],
  ['thumb', /썸네일|썸넬|쎔네일|섬네일|썸내일/],
  ['rec', /녹음/],
  ['invoice', /정산|비용|얼마|든\s*돈|쓴\s*돈|가격|청구/],
  ['comments', /댓글|원작자|감사\s*인사/],
  ['folder', /폴더/],
  ['report', /보고서|분량|길이|몇\s*분/],
] as const

/** Something to be shown of a finished piece. */
export type PanelRequest = (typeof panelWords)[number][0]

const allPanelsWords = /전부|다\s*줘|모두|다\s*보여|한꺼번에/
const allPanels: readonly PanelRequest[] = ['titles', 'desc', 'comments', 'report']

export type MemoryIntent = { readonly kind: 'showMemory' } | { readonly kind: 'rule'; readonly text: string }

/** The link as it was typed, up to the sentence that goes on behind it. */
export const chatLinkIn = (line: string): string | null => chatLinkPattern.exec(line)?.[0] ?? null

/** What the line says beside its link. The particle that the link stood before means nothing alone. */
export const textWithoutLink = (line: string, link: string): string =>
  line
    .replace(link, () => '')
    .trim()
    .replace(/^(?:으로|로|을|를)(?:\s+|$)/, '')

export function parseTargetMinutes(line: string): number | null {
  const minutes = Number(targetMinutesPattern.exec(line)?.[1])
  return clampTargetMinutes(minutes) === minutes ? minutes : null
}

/** Which of the saved skills the line wants for the next piece. */
export function namedSkillsInMessage(line: string, names: readonly string[]): readonly string[] {
  return names.filter((saved) => {
    const name = saved.trim()
    const at = line.indexOf(name)
    if (name.length < 2 || at < 0) return false
    return line.includes('스킬') || /^\s*(?:으로|로|판으로|대로)/.test(line.slice(at + name.length))
  })
}

export function parseMemoryIntent(line: string): MemoryIntent | null {
  if (showMemoryWords.test(line)) return { kind: 'showMemory' }
  if (!fromNowOnPrefix.test(line) && !standingRuleWords.test(line)) return null
  const text = line.replace(fromNowOnPrefix, '').replace(rememberSuffix, '').trim()
  return text === '' ? null : { kind: 'rule', text }
}

/** None when the line wants the piece itself changed. */
export function resultPanelRequests(line: string): readonly PanelRequest[] {
  if (reviseWords.test(line)) return []
  const asked = panelWords.filter(([, words]) => words.test(line)).map(([request]) => request)
  return allPanelsWords.test(line) ? [...new Set([...asked, ...allPanels])] : asked
}
