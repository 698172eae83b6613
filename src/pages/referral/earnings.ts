/** What has become of a commission. */
export const creditStates: Record<string, readonly [text: string, color: 'muted' | 'negative' | 'positive']> = {
  '-1': ['作废', 'muted'],
  1: ['待入账', 'negative'],
  2: ['已入账', 'positive'],
}
