import './rules.ts'
import './templates.ts'
