export { Card } from './Card';
export { EmptyState } from './EmptyState';
export { Notice } from './Notice';
