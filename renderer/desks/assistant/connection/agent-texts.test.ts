/*
 * Holds down the words and numbers that the connection bar shows for an account, a download and a
 * usage limit.
 */
import { expect, it } from 'vitest'
import { agentAccountWarning, agentPlanLabel, downloadPercent, downloadText, usageWindowLabel } from './agent-texts.ts'

/**
 * Email and provider can stay null, as the functions tested here read only the plan and the way of
 * signing in.
 */
const account = (subscriptionType: string | null, authMethod: string | null = null) => ({
  email: null,
  apiProvider: null,
  subscriptionType,
  authMethod,
})

it.each([
  ['Max_20x', null, 'Claude Max', null],
  ['free', null, 'Claude 무료', '무료 계정은 Claude Code를 쓸 수 없어요.'],
  ['Solo', 'console', 'Claude Solo', null],
  [null, 'Anthropic Console', 'Console 계정', 'Console 계정은 쓴 만큼'],
  [null, null, null, null],
])('a plan of "%s" by "%s" is called %s', (type, method, label, warning) => {
  expect(agentPlanLabel(account(type, method))).toBe(label)
  // A null in the table is expected as null itself. A text has to be only a part of the warning,
  // so its further wording may change.
  expect(agentAccountWarning(account(type, method))).toEqual(warning && expect.stringContaining(warning))
})

it('says how far a download is, also while nobody knows the whole', () => {
  // Whole mebibytes, so no rounding blurs the result: 115 of 230 is exactly 50 percent.
  const [received, total] = [115 * 1_048_576, 230 * 1_048_576]
  const states = [null, { received: 0, total: null }, { received, total: null }, { received, total }]
  expect(states.map((install) => [downloadText(install), downloadPercent(install)])).toEqual([
    ['받는 중…', 8],
    ['받는 중…', 8],
    ['받는 중 · 115MB', 8],
    ['받는 중 · 115MB / 230MB', 50],
  ])
})

it('names the limits of the subscription', () => {
  // The last id fits none of the patterns and has to come back unchanged.
  const ids = ['five_hour', 'seven_day', 'seven_day_opus', 'overage']
  expect(ids.map(usageWindowLabel)).toEqual(['5시간', '7일', '7일(Opus)', 'overage'])
})
