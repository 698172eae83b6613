import type { Days } from './commonCharts.ts'
import { change, get, type Id, type Paged } from './operation.ts'
import type { Staff } from './reward.ts'

export interface CommentConfig {
  mcc_status: number | string
  /** What members rate; `field` is the lasting key. */
  mcc_serve_star: { field: string; value: string }[]
  mcc_comment_phrase: { phrase: string }[]
}

export interface Comment {
  id: Id
  mrc_reward_user_id: Id
  staff?: Pick<Staff, 'id' | 'pru_name'>
  mrc_member_id: Id
  mrc_member_name: string
  mrc_score: number | string
  /** `crs_star_field` is the key of the rating item. */
  starData?: { crs_star_field: string; crs_star_label: string; crs_star_value: number | string }[]
  mrc_content: string
  created_at: number
  /** 1 shown, 0 hidden. */
  mrc_status: number | string
}

type Figure = string | number | null

export interface CommentStatistics {
  /** The stars given for each rating item. */
  starCountData: { serve_label: string; comment_sum: number; comment_count: number; sum_label: string; count_label: string; complex_label: string }[]
  /** Rows are lists, or name their figures by the dimensions. The first dimension is what a row stands for, each further one has its line. */
  userStarData: { dimensions: string[]; source: (Figure[] | Record<string, Figure>)[]; series: object[] }
  serveStarData: unknown[]
}

export const getItemData = get<void, CommentConfig | null>('v3/comment/get-config')
export const setItemData = change<CommentConfig>('v3/comment/set-config')
export const getCommentList = get<{ text?: string; staffId?: Id; source?: string; pageIndex?: number; pSize?: number }, Paged<Comment>>('v3/comment/get-comment-list')
export const updateComment = change<{ id: Id; mrc_status: number | string }>('v3/comment/update-comment')
export const getChartCount = get<Days & { serveItem: string }, CommentStatistics>('v3/comment/get-chart-count')
