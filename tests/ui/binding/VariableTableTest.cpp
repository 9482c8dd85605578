#include "ui/TemplateFixture.h"
#include "ui/binding/UIVariableTable.h"

namespace client {
namespace {

std::string bound;    // what each label has found: its name, and the value of "price"

class PriceLabel final : public UIVariableBind {
public:
    static void Describe() { Description<PriceLabel>("PriceLabel").Base<UIVariableBind>(); }

protected:
    void BindVariables() override {
        const UIVariable* price = FindVariable("price");
        bound += owner.name + (price ? Format(" {0}, ", price->integerValue) : " none, ");
    }
    void UnbindVariables() override { bound += "-" + owner.name + ", "; }
};

class VariableTableTest : public TemplateFixture {
protected:
    VariableTableTest() {
        PriceLabel::Describe();
        bound.clear();
    }
};

TEST_F(VariableTableTest, EachBindTakesTheValuesOfItsOwnTable) {
    SceneObject& shop = Show(R"({
        "name": "Shop", "rect": [0, 0, 100, 100],
        "components": [{"type": "PriceLabel"}, {"type": "UIVariableTable", "variables": [
            {"name": "price", "type": "Integer", "integerValue": 5000000000},
            {"name": "Price", "type": "Asset", "assetValue": {"bundleName": "uis/icons", "assetName": "coin"}}]}],
        "children": [
            {"name": "Hidden", "active": false, "components": [{"type": "PriceLabel"}]},
            {"name": "Row", "components": [{"type": "PriceLabel"}, {"type": "UIVariableTable", "variables": [
                {"name": "price", "type": "Integer", "integerValue": 7}]}],
             "children": [{"name": "Deep", "components": [{"type": "PriceLabel"}]}]},
            {"name": "Last", "components": [{"type": "PriceLabel"}]}]})");
    // Each label is bound exactly once, including hidden ones.
    EXPECT_EQ(std::exchange(bound, ""), "Shop(Clone) 5000000000, Hidden 5000000000, Last 5000000000, Row 7, Deep 7, ");
    shop.Find("Hidden")->SetActive(true);
    EXPECT_EQ(bound, "");

    auto& table = *shop.GetComponent<UIVariableTable>();
    EXPECT_EQ(table.FindVariable("Price")->assetValue.assetName, "coin");
    EXPECT_EQ(table.FindVariable("PRICE"), nullptr);
    DestroyNow(shop.Find("Row"));
    EXPECT_EQ(bound, "-Row, -Deep, ");
}

TEST_F(VariableTableTest, ABindWithoutATableFindsNothing) {
    Show(R"({"name": "Alone", "rect": [0, 0, 100, 100], "components": [{"type": "PriceLabel"}]})");
    EXPECT_EQ(bound, "Alone(Clone) none, ");
}

}    // namespace
}    // namespace client
