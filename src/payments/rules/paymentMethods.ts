/** Stands for payment from the member's balance: credit, or cashback that covers the bill. No outlet method has it. */
export const MEMBER_CREDIT_PAYMENT_METHOD_ID = -98;
