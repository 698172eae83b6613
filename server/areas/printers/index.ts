import './rules.ts'
import './speakers.ts'
import './templates.ts'
