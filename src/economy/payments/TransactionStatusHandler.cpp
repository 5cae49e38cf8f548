/*
 * Turns a payment failure into the error stored on the transaction. A failure arrives either as a
 * number or as a store reason; each has its own lookup, which yields a text key with an error
 * number. Both paths end in DoFail, which fills in the error, and both fall back to DEFAULT_FAIL
 * when nothing more exact fits.
 */
#include "economy/payments/TransactionStatusHandler.h"

#include "framework/localization/Loc.h"
#include "framework/utils/EnumTools.h"

namespace Orvalib {
namespace {

struct PaymentStatusData {
    const char* textKey;
    int errorNumber;
};

namespace MapOfKeysForPaymentStatus {
constexpr PaymentStatusData DEFAULT_FAIL{"error_code_other", 5};
constexpr PaymentStatusData UNAVAILABLE_PRODUCT{"error_code_unavailable_product", 2};
constexpr PaymentStatusData WRONG_OPERATION{"error_code_wrong_operation", 3};
constexpr PaymentStatusData PAYMENT_DECLINED{"error_code_payment_declined", 6};
constexpr PaymentStatusData PAYMENT_CANCELLED{"error_code_payment_cancelled", 7};
constexpr PaymentStatusData DUPLICATE_TRANSACTION{"error_code_duplicate_transaction", 8};
constexpr PaymentStatusData ERROR_ON_BACKEND_SIDE{"error_code_backend_side", 4};
constexpr PaymentStatusData UNAVAILABLE_CONNECTION{"error_code_unavailable_connection", 9};
}  // namespace MapOfKeysForPaymentStatus

using namespace MapOfKeysForPaymentStatus;

// The tested values do not overlap, so the order of the checks is free. An unknown code gives an
// empty result instead of DEFAULT_FAIL, because HandleFail must tell the two apart to decide
// whether the caller's text may be shown.
std::optional<PaymentStatusData> GetDataByCode(std::int64_t code) {
    using namespace MarketErrorTypes;
    constexpr std::int64_t JSONParseError = 1, InvalidResponse = 2;
    constexpr std::int64_t BadRequest = 400, ExpectationFailed = 417;
    constexpr std::int64_t InternalServerError = 500, HTTPVersionNotSupported = 505;
    if (code == UnavailableProduct || code == UnknownPurchase) return UNAVAILABLE_PRODUCT;
    if (code == StoreNotInitialized || code == UnavailableConnection) return UNAVAILABLE_CONNECTION;
    if (code == JSONParseError || code == InvalidResponse) return WRONG_OPERATION;
    // Both ends count: 404 and 417 give error number 3, while 418 matches nothing and comes back
    // empty. The next range works alike, so 503 gives number 4.
    if (code >= BadRequest && code <= ExpectationFailed) return WRONG_OPERATION;
    if (code >= InternalServerError && code <= HTTPVersionNotSupported) return ERROR_ON_BACKEND_SIDE;
    return {};
}

PaymentStatusData GetDataByReason(PurchaseFailureReason reason) {
    switch (reason) {
    case PurchaseFailureReason::PurchasingUnavailable:
    case PurchaseFailureReason::ProductUnavailable: return UNAVAILABLE_PRODUCT;
    case PurchaseFailureReason::UserCancelled: return PAYMENT_CANCELLED;
    case PurchaseFailureReason::PaymentDeclined: return PAYMENT_DECLINED;
    case PurchaseFailureReason::DuplicateTransaction: return DUPLICATE_TRANSACTION;
    // A reason without a case of its own, also one added to the enum later, ends here with number
    // 5.
    default: return DEFAULT_FAIL;
    }
}

void DoFail(Transaction& transaction, PaymentStatusData status, std::string errorBody) {
    transaction.error = {Loc::Str("error_common_title"), Loc::Str(status.textKey), std::move(errorBody),
                         "error_number_title", status.errorNumber};
}

}  // namespace

void TransactionStatusHandler::HandleFail(Transaction& transaction, std::int64_t errorCode,
                                          std::optional<std::string> errorText) {
    const std::optional<PaymentStatusData> known = GetDataByCode(errorCode);
    DoFail(transaction, known.value_or(DEFAULT_FAIL), fmt::format("Error code: {}", errorCode));
    // This must follow DoFail, which creates the error that is changed here. Only the description
    // is replaced; the number stays 5 and the body keeps the code.
    if (!known && errorText) transaction.error->description = *errorText;
}

void TransactionStatusHandler::HandleFail(Transaction& transaction, PurchaseFailureReason reason) {
    DoFail(transaction, GetDataByReason(reason), "PurchaseFailureReason: " + EnumTools::NameOf(reason));
}

}  // namespace Orvalib
