/*
 * Creates the tables for memberships, orders, incoming money and cashier payments, in two named
 * steps. The index purchase_uid fits the lookup in Purchases.place, which takes one buyer's orders
 * of one type and item, newest first.
 */
import type { Steps } from '../core/store'

/**
 * The key of money_in is the transaction, so one payment can't stand there as two rows; its
 * orderid isn't unique, as several payments may name one order.
 */
export const orderSteps: Steps = {
  'orders 1': `
    create table member (
      uid integer not null, level text not null, since integer not null, until integer not null, primary key (uid, level)
    );
  `,
  'orders 2': `
    create table vip_level (id integer primary key, doc text not null);
    create table purchase (
      id text primary key, uid integer not null, type text not null, item text not null, price integer not null, at integer not null,
      paid_at integer, doc text not null
    );
    create index purchase_uid on purchase (uid, type, item, at);
    create table money_in (id text primary key, uid integer not null, orderid text not null, amount integer not null, at integer not null);
    create index money_in_order on money_in (orderid);
    create table cashier_payment (
      id text primary key, orderid text not null, method text not null, state text not null, doc text not null
    );
    create index cashier_payment_order on cashier_payment (orderid);
    create index cashier_payment_state on cashier_payment (state);
  `,
}
