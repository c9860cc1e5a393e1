/**
 * Holds the developer instructions the host passes when starting or resuming threads.
 */
export const assistantSystemPrompt = ''
